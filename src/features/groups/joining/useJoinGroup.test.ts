// @vitest-environment happy-dom
import { createPinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { createApp, ref } from 'vue'
import { applyJoinGroup, getGroupDetail, getGroupIdentityList } from '@/api/groups'
import { openChat } from '@/domain/messages/openChat'
import { showModal, toast } from '@/platform/feedback'
import { pageKey, topPage } from '@/platform/pages'
import { RequestError } from '@/session/errors'
import { useJoinGroup } from './useJoinGroup'

vi.mock('@/api/groups')
vi.mock('@/domain/groups/findGroupAvatars', () => ({ findGroupAvatars: async () => [] }))
vi.mock('@/domain/messages/openChat')
vi.mock('@/platform/feedback', async original => ({
  ...(await original<object>()),
  showModal: vi.fn(),
  toast: vi.fn(),
}))
vi.mock('@/platform/pages', async original => ({ ...(await original<object>()), closePage: vi.fn(), topPage: vi.fn() }))

interface Case {
  /** The group's record before the user taps, and after. */
  groups: object[]
  reply?: object
  /** The user closes the page before the server replies. */
  leaves?: boolean
  identities?: object[]
}

const open = { group_id: 8, group_number: '88', join_type: 1 }
const withApproval = { ...open, join_type: 2 }
const joined = { ...open, is_member: 1 }
const unlisted = { ...open, group_number: '' }
const reply = (join_type?: number, message?: string) => ({ status: 200, message, data: { join_type } })
const full = new RequestError('该群人数已满', { status: 409 })

test.each<[string, Case, string[]]>([
  ['joins', { groups: [open, joined] }, ['opens the chat']],
  ['joins and leaves', { groups: [open, joined], leaves: true }, ['已加入群聊']],
  ["joins, but isn't listed as a member", { groups: [open] }, ['入群状态确认失败，请稍后重试']],
  ['asks for approval', { groups: [withApproval], reply: reply() }, ['申请已提交']],
  ['asks for approval and leaves', { groups: [withApproval], reply: reply(2), leaves: true }, ['入群申请已提交']],
  ['gets an unknown result', { groups: [open], reply: reply(3, '稍后审核') }, ['稍后审核']],
  ['gets an unknown result and leaves', { groups: [open], reply: reply(3), leaves: true }, []],
  ['finds the group full', { groups: [open], reply: full }, ['该群人数已满，暂时无法加入']],
  ['has no identity', { groups: [open], identities: [] }, ['入群身份获取失败，请重试']],
  ['finds a group without a number', { groups: [unlisted] }, ['群号不能为空']],
])('a user %s', async (_, { groups, reply: joinReply = reply(1), leaves, identities = [{ id: 7 }] }, expected) => {
  const events: string[] = []
  vi.mocked(toast).mockImplementation(text => {
    events.push(text)
  })
  vi.mocked(openChat).mockImplementation(async () => {
    events.push('opens the chat')
  })
  vi.mocked(showModal).mockImplementation(async ({ title }) => {
    events.push(title!)
    return { confirm: true } as never
  })
  vi.useFakeTimers()
  vi.mocked(getGroupIdentityList).mockResolvedValue({ data: identities } as never)
  vi.mocked(getGroupDetail)
    .mockResolvedValue({ data: groups.at(-1) } as never)
    .mockResolvedValueOnce({ data: groups[0] } as never)
  const page = { query: {}, visible: ref(true) } as never
  vi.mocked(topPage).mockReturnValue(page)
  let joining!: ReturnType<typeof useJoinGroup>
  const app = createApp({
    setup() {
      joining = useJoinGroup({ group: { group_id: 8 }, joinMethod: 'scan', card: {} })
    },
    render: () => null,
  })
  app.use(createPinia())
  app.provide(pageKey, page)
  app.mount(document.createElement('div'))
  await vi.advanceTimersByTimeAsync(100)

  vi.mocked(applyJoinGroup).mockImplementation(async () => {
    if (leaves) {
      vi.mocked(topPage).mockReturnValue(undefined)
      app.unmount()
    }
    if (joinReply instanceof Error) throw joinReply
    return joinReply as never
  })
  joining.submit()
  await vi.advanceTimersByTimeAsync(2000)
  vi.useRealTimers()
  expect(events).toEqual(expected)
})
