import { createPinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { createApp, effectScope, ref } from 'vue'
import { getConversationDirectory } from '@/api/chats'
import { findSharedItem } from '@/domain/sharing/sharedItem'
import type { SharedItem } from '@/domain/sharing/sharedItem'
import { pageKey } from '@/platform/pages'
import { readAddressee } from './directory'
import { useDirectory } from './useDirectory'

vi.mock('@/api/chats', async importOriginal => ({
  ...(await importOriginal<object>()),
  getConversationDirectory: vi.fn(async () => ({ data: { list: [], count: 0 } })),
}))

// The `type` of a shared item is that of its message: 4 is a product, 8 a group buy, 9 a second-hand offer, 10 a wish.
// The `type` in a query or of a listing is another one: 1 is a second-hand offer, 2 a wish.
test.each<[Parameters<typeof findSharedItem>[0], SharedItem | undefined]>([
  [
    { presellId: '0', combinationId: '6', productId: '5' },
    { type: 8, content: 6 },
  ],
  [{ productId: '5' }, { type: 4, content: 5 }],
  [{ productId: 'x' }, undefined],
  [{ type: '1', spId: ' ' }, undefined],
])('the query %j shares %j', async (query, item) => {
  expect(await findSharedItem(query)).toEqual(item)
})

test.each<[Parameters<typeof findSharedItem>[1], SharedItem]>([
  [
    { type: 1, spId: ' 123 ', uuid: 9, title: '4090' },
    { type: 9, content: '{"id":123,"uid":9,"title":"4090","main_img":"","price":""}' },
  ],
  [
    { type: 2, spId: 'a1', uuid: '9', desc: ' ', quality: '2' },
    { type: 10, content: '{"id":"a1","uid":9,"title":"","main_img":"","price":"","quality":"2"}' },
  ],
])('the listing %j is shared as %j', async (snapshot, item) => {
  expect(await findSharedItem({}, snapshot)).toEqual(item)
})

test('a search that was typed just before the tab changed still loads its results', async () => {
  vi.useFakeTimers()
  const app = createApp({})
  app.use(createPinia())
  app.provide(pageKey, { visible: ref(true), scroller: ref() } as never)
  const { tab, keywords } = app.runWithContext(() => effectScope(true).run(useDirectory)!)
  await vi.runAllTimersAsync()
  keywords.recent = '陈'
  tab.value = 'group'
  await vi.runAllTimersAsync()
  const requests = vi.mocked(getConversationDirectory).mock.calls.map(([query]) => [query.tab, query.keyword])
  expect(requests).toEqual([
    ['recent', ''],
    ['group', ''],
    ['recent', '陈'],
  ])
  vi.useRealTimers()
})

test('reads groups and users to share with, and ignores rows without an id', () => {
  expect(readAddressee({ chat_type: 3, group_id: 8, group_name: '现货群', member_count: 35 }, 'recent')).toMatchObject({
    name: '现货群',
    memberCount: 35,
    isClosed: false,
    chat: { kind: 'group', group_id: 8 },
  })
  expect(readAddressee({ group_id: 8, is_removed: 1, first_char: 'b' }, 'group')).toMatchObject({
    name: '群聊8',
    letter: 'B',
    isClosed: true,
  })
  expect(
    readAddressee({ group_id: 8, can_send_message: false, group_name: '现货群', group_remark: '老现货' }, 'group'),
  ).toMatchObject({ name: '老现货', isClosed: true })
  expect(readAddressee({ chat_type: 2, uuid: 9, display_name: '陈屿' }, 'recent')).toMatchObject({
    name: '陈屿',
    isClosed: false,
    chat: { kind: 'private', uuid: 9 },
  })
  expect(readAddressee({ contact_uid: 9, first_char: '陈' }, 'contact')).toMatchObject({
    name: '联系人9',
    letter: '#',
    chat: { kind: 'private', uuid: 9 },
  })
  for (const tab of ['recent', 'group', 'contact'] as const)
    expect(readAddressee({ display_name: '无名', uuid: 'x' }, tab)).toBeUndefined()
})
