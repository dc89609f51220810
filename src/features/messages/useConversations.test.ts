import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { serviceList } from '@/api/chats'
import { isOfGroup } from '@/domain/messages/conversationRow'
import { clearGroupChatListDelete, rememberGroupChatListDelete } from '@/realtime/groupDeletions'
import { noticeCountRefresher } from '@/realtime/noticeCounts'
import { useAppStore } from '@/session/store'
import { userStorage } from '@/session/userStorage'
import { useConversations } from './useConversations'
import type { Conversations } from './useConversations'

vi.mock('@/api/chats', { spy: true })
vi.mock('@/platform/network', () => ({ isOnline: async () => true, onNetworkChange: () => () => {} }))

/** Requests without a response yet. */
let open: { page: number, answer: (from: number, to: number, change?: object) => void, fail: () => void }[]
let scope: ReturnType<typeof effectScope>
let list: Conversations

/** One of 25 conversations, sorted from the newest. */
const item = (place: number) => ({ chat_type: 3, group_id: place, last_log_id: 100 - place, last_time: 2_000_000_000 - place, num: 0 })
const shown = () => list.rows.value.map(({ chat }) => chat?.kind === 'group' ? chat.group_id : 0).sort((one, other) => one - other)

beforeEach(() => {
  setActivePinia(createPinia())
  useAppStore().LOGIN({ token: 'he', time: 3600 })
  useAppStore().SETUID(7)
  userStorage('messages_first_page').remove()
  open = []
  vi.mocked(serviceList).mockImplementation(({ page }) => new Promise((resolve, reject) => {
    open.push({
      page: page!,
      answer(from, to, change = {}) {
        const rows = Array.from({ length: to - from + 1 }, (_, place) => item(from + place))
        Object.assign(rows[0]!, change)
        resolve({ status: 200, data: { list: rows, count: 25 } })
      },
      fail: () => reject({ status: 400, message: '服务繁忙' }),
    })
  }))
  scope = effectScope()
  list = scope.run(useConversations)!
})
afterEach(() => scope.stop())

async function nextCall() {
  await vi.waitFor(() => expect(open).not.toHaveLength(0))
  return open.shift()!
}

async function load(from: number, to: number) {
  const loaded = list.refresh()
  ;(await nextCall()).answer(from, to)
  await loaded
}

test('asks for page after page, and once more for all who ask meanwhile', async () => {
  const first = list.refresh()
  const call = await nextCall()
  const later = [list.refresh(), list.refresh(), list.refresh()]
  call.answer(1, 10)
  await first
  ;(await nextCall()).answer(1, 10)
  await Promise.all(later)
  expect(open).toEqual([])

  for (const [page, from, to] of [[2, 11, 20], [3, 21, 25]] as const) {
    const loaded = list.loadMore()
    const more = await nextCall()
    expect(more.page).toBe(page)
    more.answer(from, to)
    await loaded
  }
  expect(shown()).toHaveLength(25)
  expect(list.state.finished).toBe(true)
})

test('more comes also when the first page is asked for anew just then', async () => {
  const first = list.refresh()
  const call = await nextCall()
  const both = [list.loadMore(), list.refresh()]
  call.answer(1, 10)
  await first
  ;(await nextCall()).answer(11, 20)
  ;(await nextCall()).answer(1, 10)
  await Promise.all(both)
  expect(shown()).toHaveLength(20)
  expect(list.state).toMatchObject({ loadedCount: 20, finished: false })
})

test('what was seen last is there at once, for nobody else, and waits for the line', async () => {
  await load(1, 10)
  const restart = () => {
    scope.stop()
    scope = effectScope()
    list = scope.run(useConversations)!
    return shown()
  }
  expect(restart()).toHaveLength(10)
  const loaded = Promise.all([list.refresh(), list.loadMore()])
  ;(await nextCall()).fail()
  await loaded
  expect(open).toEqual([])
  expect(list.state).toMatchObject({ finished: false, problem: { text: '服务繁忙' } })
  void list.retry()
  expect((await nextCall()).page).toBe(1)

  useAppStore().SETUID(19)
  expect(shown()).toEqual([])
  expect(restart()).toEqual([])
})

test('who pulls the list down gets the later pages anew too', async () => {
  await load(1, 10)
  const more = list.loadMore()
  ;(await nextCall()).answer(11, 20)
  await more
  const anew = list.reloadFirstPage()
  ;(await nextCall()).answer(1, 10)
  await anew
  expect(shown()).toHaveLength(10)
  expect(list.state).toMatchObject({ loadedCount: 10, finished: false })
})

test('what was read on another phone counts no more on later pages either', async () => {
  await load(1, 10)
  const more = list.loadMore()
  ;(await nextCall()).answer(11, 20, { num: 5 })
  await more
  await load(1, 20)
  expect(serviceList).toHaveBeenLastCalledWith({ page: 1, limit: 20 })
  expect(list.rows.value.filter(row => row.unreadCount)).toEqual([])
  expect(list.state).toMatchObject({ loadedCount: 20, finished: false })
})

test('a deleted group on the page doesn’t end the list', async () => {
  rememberGroupChatListDelete({ group_id: 4, deleted_last_log_id: 96 })
  await load(1, 10)
  expect(shown()).toEqual([1, 2, 3, 5, 6, 7, 8, 9, 10])
  expect(list.state).toMatchObject({ loadedCount: 10, finished: false })
  clearGroupChatListDelete(4)
})

test('what came over the socket wins over an answer that was on its way', async () => {
  const loaded = list.refresh()
  const call = await nextCall()
  list.applyUpdate({ item: { ...item(7), num: 3, last_time: 2_000_000_009 } })
  call.answer(1, 10)
  await loaded
  expect(list.rows.value.find(isOfGroup(7))).toMatchObject({ unreadCount: 3, sortTime: 2_000_000_009_000 })
})

test('an answer from before a conversation was read is asked for again', async () => {
  const loaded = list.refresh()
  const call = await nextCall()
  void noticeCountRefresher.refreshAfterRead()
  call.answer(1, 10, { num: 5 })
  ;(await nextCall()).answer(1, 10)
  await loaded
  expect(list.rows.value.every(row => !row.unreadCount)).toBe(true)
})

test('what stood there the last time is there at once, and takes what is new', async () => {
  await load(1, 10)
  const again = scope.run(useConversations)!
  expect(again.rows.value).toHaveLength(10)
  const loaded = again.refresh()
  ;(await nextCall()).answer(1, 10, { num: 4 })
  await loaded
  expect(again.rows.value.map(row => row.unreadCount)).toContain(4)
})

test('a failure leaves the rows alone and waits for somebody to try again', async () => {
  await load(1, 10)
  void list.loadMore()
  ;(await nextCall()).fail()
  await vi.waitFor(() => expect(list.state.problem).toMatchObject({ text: '服务繁忙' }))
  expect(shown()).toHaveLength(10)
  expect(open).toEqual([])
})

test('nothing of a former person stays, nor arrives later', async () => {
  await load(1, 10)
  void list.refresh()
  const late = await nextCall()
  useAppStore().LOGIN({ token: 'lin', time: 3600 })
  expect(shown()).toEqual([])
  late.answer(1, 10)
  await load(21, 22)
  expect(shown()).toEqual([21, 22])
})
