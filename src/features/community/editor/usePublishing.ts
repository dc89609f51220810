import type { Ref } from 'vue'
import { createPlantApi, plantDetailApi, updatePlantApi, userArticleLst } from '@/api/community'
import type { CommunityPost, CommunityPostForm, MentionedGoods } from '@/api/community'
import { isTextPicture, readPost } from '@/domain/community/post'
import type { PostTopic } from '@/domain/community/post'
import { toast, withLoading } from '@/platform/feedback'
import { goBack, pages, replacePage, switchTab, topPage, usePage } from '@/platform/pages'
import { announceChange } from '@/screen/changes'
import type { Loaded } from '@/screen/useLoad'
import { useTask } from '@/screen/useTask'
import { isLoginFailure } from '@/session/errors'
import { createOperation } from '@/session/operation'
import { personal } from '@/session/personalStore'
import { useAppStore } from '@/session/store'
import { usePhoneGate } from '../phone/usePhoneGate'
import { generateTextImage } from './drawTextPicture'
import type { LinkedGroup } from './handOver'

export const MOST_PICTURES = 9

export interface PostForm {
  title: string
  text: string
  pictures: string[]
  film: string
  goods: MentionedGoods[]
  topics: PostTopic[]
}

interface Written {
  form: PostForm
  group: Ref<LinkedGroup | undefined>
  /** The post as it was, when it is written anew. */
  edited: Pick<Loaded<CommunityPost>, 'data'>
  ground: string
  /** After it has arrived. */
  forgetDraft: () => void
}

const idOfGoods = ({ spu, spu_id }: MentionedGoods) => spu?.spu_id ?? spu_id ?? 0
export const welcome = ({ groupName }: LinkedGroup) => `欢迎加入群聊"${groupName}"`

/** Whoever looks at their own posts sees also those that wait to be looked at. What was uploaded for one is in no other. */
const publishing = createOperation('post', {
  send: (post: CommunityPostForm) => createPlantApi(post),
  async find({ image, video_link }): Promise<Awaited<ReturnType<typeof createPlantApi>> | undefined> {
    const { data: { list } } = await userArticleLst(useAppStore().uid!, { page: 1, limit: 10, is_type: '' })
    const found = list.map(readPost).find(({ pictures, film }) => film === video_link && pictures.join() === image.join())
    return found && { status: 200, data: { community_id: Number(found.id) } }
  },
  // A picture of its words is drawn anew when the app was closed in between.
  about: ({ image, video_link, content, group_id }) => video_link + image.filter(picture => !isTextPicture(picture)).join() || `${content}\n${group_id}`,
  where: '社区作品',
  another: () => '刚才的内容已经发布，还要再发布一次吗？',
})

/** Sends a post, and leads to it. */
export function usePublishing({ form, group, edited, ground, forgetDraft }: Written) {
  const page = usePage<'/pages/plantGrass/plant_release/index'>()
  const { query } = page
  const store = useAppStore()
  const gate = usePhoneGate('community_auth')

  function whatIsMissing() {
    if (group.value) return ''
    if (!form.text.trim()) return query.type === 'text' ? '请输入你的想法' : '请分享使用心得和体会'
    return query.type === 'video' && !form.film ? '请添加话题视频' : ''
  }

  let drawn: { words: string, picture: string } | undefined

  /** A post without a picture gets one of its words; a film can do without. */
  async function findPictures() {
    if (form.pictures.length || (!group.value && query.type === 'video')) return form.pictures
    const words = group.value ? welcome(group.value) : form.text
    if (drawn?.words !== words) {
      const picture = await withLoading('生成图片中', generateTextImage(words, ground)).catch((error: unknown) => {
        throw isLoginFailure(error) ? error : new Error('生成图片失败，请重试')
      })
      drawn = { words, picture }
    }
    return [drawn.picture]
  }

  const publish = useTask(async () => {
    if (!await gate.mayGoOn()) return
    const missing = whatIsMissing()
    if (missing) return toast(missing)
    const pictures = await findPictures()

    const video_link = group.value ? '' : form.film
    const post: CommunityPostForm = {
      ...edited.data,
      image: pictures.slice(0, video_link ? 1 : MOST_PICTURES),
      content: form.text,
      topic_id: form.topics.map(({ id }) => id),
      spu_id: form.goods.map(idOfGoods),
      video_link,
      order_id: query.order_id,
      is_type: video_link ? 2 : 1,
      title: group.value ? form.title : undefined,
      group_id: group.value?.groupId,
    }
    const { data, message } = await withLoading('保存中', query.id ? updatePlantApi(query.id, post) : publishing.run(post))
    toast(message || '发布成功', 'success')
    personal('NEED_REFRESH_HOME').set(true)
    forgetDraft()
    if (query.id) void renew(query.id)
    await leave(data?.community_id ?? query.id, post.is_type)
  })

  /** The pages that show the post have it as it is now. */
  async function renew(id: string) {
    const { data } = await plantDetailApi(id).catch(() => ({ data: null }))
    if (data) announceChange('post', id, readPost(data))
  }

  async function leave(id: string | number | undefined, type: 1 | 2) {
    // Whoever comes back here doesn't find what they have published already.
    if (topPage() !== page) return void Object.assign(form, { title: '', text: '', pictures: [], film: '', goods: [], topics: [] })
    const below = pages.value.at(-2)
    if (type === 1 && query.id && below?.path === '/pages/plantGrass/plant_detail/index' && below.query.id === query.id) return goBack()
    if (type === 1) return replacePage('/pages/plantGrass/plant_detail/index', { id, type })
    if (query.id) return switchTab('/pages/index/newIndex')
    return replacePage('/pages/short_video/appSwiper/index', { id, user: 1, uid: store.uid ?? undefined, from: 'release' })
  }

  return { gate, publish }
}
