// @vitest-environment happy-dom
import { createPinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { createApp, reactive, ref, shallowRef } from 'vue'
import { updatePlantApi } from '@/api/community'
import type { CommunityPost } from '@/api/community'
import type { Post } from '@/domain/community/post'
import { pageKey } from '@/platform/pages'
import { fetchPost } from '../posts/fetchPost'
import type { LinkedGroup } from './editorStorage'
import { postCall } from './postCall'
import { createEmptyForm, getPostContent } from './postForm'
import type { PostForm } from './postForm'
import { usePublishPost } from './usePublishPost'

vi.mock('@/api/community')
vi.mock('../phone/usePhoneCheck', () => ({ usePhoneCheck: () => ({ checkPhone: async () => true }) }))
vi.mock('../posts/fetchPost')

const group = { groupName: '上海显卡', groupId: 8 }
const savedRecord = {
  community_id: 17,
  title: '旧标题',
  image: [],
  topic: [],
  relevance: [],
} as object as CommunityPost

test.each([
  {
    title: 'pictures',
    request: { is_type: 1, image: ['a.png'], topic_id: ['2'], spu_id: [3], title: undefined },
  },
  { title: 'a video', fields: { film: 'a.mp4' }, request: { is_type: 2, video_link: 'a.mp4', title: undefined } },
  {
    title: 'an invitation',
    fields: { title: '来聊显卡' },
    linkedGroup: group,
    request: { is_type: 1, title: '来聊显卡', group_id: 8 },
  },
  {
    title: 'a changed post, with the fields that the editor does not show',
    query: { id: '17' },
    request: { ...savedRecord, title: undefined, image: ['a.png'] },
  },
])('publishes $title', async ({ query = {}, fields, linkedGroup, request }) => {
  vi.mocked(fetchPost).mockResolvedValue(savedRecord)
  const reply = { status: 200, data: { community_id: 17 } }
  const create = vi.spyOn(postCall, 'run').mockResolvedValue(reply)
  const update = vi.mocked(updatePlantApi).mockReset().mockResolvedValue(reply)
  const form: PostForm = reactive({
    ...createEmptyForm(),
    text: '先验后收',
    pictures: ['a.png'],
    topics: [{ id: '2', name: '验货' }],
    goods: [{ spu_id: 3 }],
    ...fields,
  })
  const draft = {
    mergeRecord: () => ({ conflicts: [] }),
    whileSending: (work: () => Promise<unknown>) => work(),
    updateInputBeingSent: vi.fn(),
    finishSending: vi.fn(),
    isBeingSent: () => false,
  }
  const savedPost = shallowRef<Post>()
  const content = ref(getPostContent(form, { group: linkedGroup }))
  const options = { form, group: ref<LinkedGroup | undefined>(linkedGroup), content, savedPost, background: '', draft }
  let publisher!: ReturnType<typeof usePublishPost>
  const app = createApp({
    setup() {
      publisher = usePublishPost(options)
    },
    render: () => null,
  })
  app.use(createPinia())
  app.provide(pageKey, { query, visible: ref(true) } as never)
  app.mount(document.createElement('div'))

  await publisher.publish.run()
  const requests = [...create.mock.calls.map(([post]) => post), ...update.mock.calls.map(([, post]) => post)]
  expect(requests).toEqual([expect.objectContaining(request)])
  expect(savedPost.value?.title).toBe('id' in query ? '旧标题' : undefined)
  expect(draft.finishSending.mock.calls).toEqual([[{ id: 17, type: requests[0]!.is_type }]])
})
