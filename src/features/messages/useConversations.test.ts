import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createApp, effectScope, ref } from 'vue'
import { serviceList } from '@/api/chats'
import { belongsToGroup, markRowAsRead } from '@/domain/messages/conversationRow'
import { toast } from '@/platform/feedback'
import { pageKey } from '@/platform/pages'
import { clearGroupChatListDelete, rememberGroupChatListDelete } from '@/realtime/groupDeletions'
import { noticeCountRefresher } from '@/realtime/noticeCounts'
import { useAppStore } from '@/session/store'
import { userStorage } from '@/session/userStorage'
import { useConversations } from './useConversations'
import type { Conversations } from './useConversations'

vi.mock('@/api/chats', { spy: true })
vi.mock('@/platform/feedback')
vi.mock('@/platform/network', () => ({ isOnline: async () => true, onNetworkChange: () => () => {} }))

/** Requests without a reply yet. `reply` sends the groups `from` to `to`, with `change` applied to the first one. */
let pendingRequests: { page: number; reply: (from: number, to: number, change?: object) => void; fail: () => void }[]
let scope: ReturnType<typeof effectScope>
let list: Conversations

/** The record of a group, one of 25. Group 1 has the newest message. */
const createRecord = (groupId: number) => ({
  chat_type: 3,
  group_id: groupId,
  last_log_id: 100 - groupId,
  last_time: 2_000_000_000 - groupId,
  num: 0,
})
const getGroupIds = () =>
  list.rows.value.map(({ chat }) => (chat?.kind === 'group' ? chat.group_id : 0)).sort((one, other) => one - other)

const open = () =>
  createApp({})
    .provide(pageKey, { visible: ref(true) } as never)
    .runWithContext(() => scope.run(useConversations)!)

beforeEach(() => {
  setActivePinia(createPinia())
  useAppStore().LOGIN({ token: 'he', time: 3600 })
  useAppStore().SETUID(7)
  userStorage('messages_first_page').remove()
  pendingRequests = []
  vi.mocked(serviceList).mockImplementation(
    ({ page }) =>
      new Promise((resolve, reject) => {
        pendingRequests.push({
          page: page!,
          reply(from, to, change = {}) {
            const rows = Array.from({ length: to - from + 1 }, (_, index) => createRecord(from + index))
            Object.assign(rows[0]!, change)
            resolve({ status: 200, data: { list: rows, count: 25 } })
          },
          fail: () => reject({ status: 400, message: '服务繁忙' }),
        })
      }),
  )
  scope = effectScope()
  list = open()
})
afterEach(() => scope.stop())

async function nextRequest() {
  await vi.waitFor(() => expect(pendingRequests).not.toHaveLength(0))
  return pendingRequests.shift()!
}

async function load(from: number, to: number) {
  const loaded = list.refresh()
  ;(await nextRequest()).reply(from, to)
  await loaded
}

test('loads page after page; calls during a request share one further request', async () => {
  const first = list.refresh()
  const request = await nextRequest()
  const later = [list.refresh(), list.refresh(), list.refresh()]
  request.reply(1, 10)
  await first
  ;(await nextRequest()).reply(1, 10)
  await Promise.all(later)
  expect(pendingRequests).toEqual([])

  for (const [page, from, to] of [
    [2, 11, 20],
    [3, 21, 25],
  ] as const) {
    const loaded = list.loadMore()
    const more = await nextRequest()
    expect(more.page).toBe(page)
    more.reply(from, to)
    await loaded
  }
  expect(getGroupIds()).toHaveLength(25)
  expect(list.state.finished).toBe(true)
})

test('loads the next page even if a refresh is queued at the same time', async () => {
  const first = list.refresh()
  const request = await nextRequest()
  const both = [list.loadMore(), list.refresh()]
  request.reply(1, 10)
  await first
  ;(await nextRequest()).reply(11, 20)
  ;(await nextRequest()).reply(1, 10)
  await Promise.all(both)
  expect(getGroupIds()).toHaveLength(20)
  expect(list.state).toMatchObject({ loadedCount: 20, finished: false })
})

test('shows the stored first page at start, only to the same user; after a failure, a retry requests page 1', async () => {
  await load(1, 10)
  const restart = () => {
    scope.stop()
    scope = effectScope()
    list = open()
    return getGroupIds()
  }
  expect(restart()).toHaveLength(10)
  const loaded = Promise.all([list.refresh(), list.loadMore()])
  ;(await nextRequest()).fail()
  await loaded
  expect(pendingRequests).toEqual([])
  expect(list.state).toMatchObject({ finished: false, problem: { text: '服务繁忙' } })
  void list.retry()
  expect((await nextRequest()).page).toBe(1)

  useAppStore().SETUID(19)
  expect(getGroupIds()).toEqual([])
  expect(restart()).toEqual([])
})

test('after pull-to-refresh, later pages load again when the user scrolls to them', async () => {
  await load(1, 10)
  const more = list.loadMore()
  ;(await nextRequest()).reply(11, 20)
  await more
  const reloaded = list.reloadFirstPage()
  ;(await nextRequest()).reply(1, 10)
  await reloaded
  expect(getGroupIds()).toHaveLength(10)
  expect(list.state).toMatchObject({ loadedCount: 10, finished: false })
})

test('a refresh also updates the unread counts of later pages', async () => {
  await load(1, 10)
  const more = list.loadMore()
  ;(await nextRequest()).reply(11, 20, { num: 5 })
  await more
  await load(1, 20)
  expect(serviceList).toHaveBeenLastCalledWith({ page: 1, limit: 20 })
  expect(list.rows.value.filter(row => row.unreadCount)).toEqual([])
  expect(list.state).toMatchObject({ loadedCount: 20, finished: false })
})

test("a page with a deleted group isn't taken for the last one", async () => {
  rememberGroupChatListDelete({ group_id: 4, deleted_last_log_id: 96 }) // the group's newest message
  await load(1, 10)
  expect(getGroupIds()).toEqual([1, 2, 3, 5, 6, 7, 8, 9, 10])
  expect(list.state).toMatchObject({ loadedCount: 10, finished: false })
  clearGroupChatListDelete(4)
})

test('an update from the socket takes priority over the reply to an earlier request', async () => {
  const loaded = list.refresh()
  const request = await nextRequest()
  list.applyUpdate({ item: { ...createRecord(7), num: 3, last_time: 2_000_000_009 } })
  request.reply(1, 10)
  await loaded
  expect(list.rows.value.find(belongsToGroup(7))).toMatchObject({ unreadCount: 3, sortTime: 2_000_000_009_000 })
})

test('loads again after an update that arrives late or twice', async () => {
  await load(1, 10)
  const update = { ...createRecord(7), num: 1, last_log_id: 200 }
  list.applyUpdate({ item: update })
  const getRow = () => list.rows.value.find(belongsToGroup(7))!
  for (const change of [{ last_log_id: 199 }, { num: 2 }]) {
    list.applyUpdate({ item: { ...update, ...change } })
    expect(getRow()).toMatchObject({ lastLogId: 200, unreadCount: 1 })
    ;(await nextRequest()).reply(7, 7, update)
  }
})

test('loads again when a conversation was read during the request', async () => {
  const loaded = list.refresh()
  const request = await nextRequest()
  void noticeCountRefresher.refreshAfterRead()
  request.reply(1, 10, { num: 5 })
  ;(await nextRequest()).reply(1, 10)
  await loaded
  expect(list.rows.value.every(row => !row.unreadCount)).toBe(true)
})

test('a listed conversation that was read during the request stays read, without another request', async () => {
  await load(1, 10)
  list.applyUpdate({ item: { ...createRecord(1), num: 5 } })
  const loaded = list.refresh()
  const request = await nextRequest()
  list.rows.value.forEach(markRowAsRead)
  void noticeCountRefresher.refreshAfterRead()
  request.reply(1, 10, { num: 5 })
  await loaded
  expect(pendingRequests).toEqual([])
  expect(list.rows.value.every(row => !row.unreadCount)).toBe(true)
})

test.each([
  [Infinity, 8],
  [50, 14],
])(
  'a tab with few conversations loads all in ever longer pages, of at most %d rows: %d requests',
  async (maxLength, maxRequests) => {
    vi.mocked(serviceList)
      .mockClear()
      .mockImplementation(async ({ page, limit }) => {
        const length = Math.min(limit!, maxLength)
        const from = (page! - 1) * length
        return {
          status: 200,
          data: {
            list: Array.from({ length: Math.min(length, 450 - from) }, (_, index) => createRecord(from + index + 1)),
            count: 450,
          },
        } as never
      })
    await list.refresh()
    while (!list.state.finished) await list.loadMore({ isSparse: true })
    expect(getGroupIds()).toEqual(Array.from({ length: 450 }, (_, index) => index + 1))
    expect(vi.mocked(serviceList).mock.calls.length).toBeLessThanOrEqual(maxRequests)
  },
)

test('updates the stored rows with the reply', async () => {
  await load(1, 10)
  const newList = open()
  expect(newList.rows.value).toHaveLength(10)
  const loaded = newList.refresh()
  ;(await nextRequest()).reply(1, 10, { num: 4 })
  await loaded
  expect(newList.rows.value.map(row => row.unreadCount)).toContain(4)
})

test('after a failure, the rows stay and nothing loads until the user retries', async () => {
  await load(1, 10)
  void list.loadMore()
  ;(await nextRequest()).fail()
  await vi.waitFor(() => expect(list.state.problem).toMatchObject({ text: '服务繁忙' }))
  expect(getGroupIds()).toHaveLength(10)
  expect(pendingRequests).toEqual([])
})

test('a failed refresh only shows a toast', async () => {
  await load(1, 10)
  vi.mocked(toast).mockClear()
  const refreshed = list.refresh()
  ;(await nextRequest()).fail()
  await refreshed
  expect(toast).toHaveBeenCalledExactlyOnceWith('服务繁忙')
  expect(list.state).toMatchObject({ loadedCount: 10, finished: false, problem: undefined })
})

test("after a user switch, the previous user's rows are gone and late replies are ignored", async () => {
  await load(1, 10)
  void list.refresh()
  const lateRequest = await nextRequest()
  useAppStore().LOGIN({ token: 'lin', time: 3600 })
  expect(getGroupIds()).toEqual([])
  lateRequest.reply(1, 10)
  await load(21, 22)
  expect(getGroupIds()).toEqual([21, 22])
})
