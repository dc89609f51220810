// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { createApp } from 'vue'
import { createMarketComment, getMarketComments } from '@/api/news'
import type { MarketCommentRecord } from '@/api/news'
import { pageKey } from '@/platform/pages'
import { useMarketComments } from './useMarketComments'

vi.mock('@/api/news')

vi.mock('@/platform/network', async importOriginal => ({
  ...(await importOriginal<object>()),
  isOnline: async () => true,
}))

/** The comments on a category, in an app without a page. */
async function openComments() {
  setActivePinia(createPinia())
  const app = createApp({})
  app.provide(pageKey, { visible: { value: true }, scroller: { value: undefined } } as never)
  const comments = app.runWithContext(() => useMarketComments({ category: 'gpu' }))
  await vi.waitFor(() => expect(comments.list.loading).toBe(false))
  return comments
}

test('a comment that was sent during a reload stays', async () => {
  const reply = { data: { list: [{ id: 1, nickname: '', content: '涨' }], total: 1 } } as never
  vi.mocked(getMarketComments).mockResolvedValue(reply)
  const comments = await openComments()
  let answer = () => {}
  vi.mocked(getMarketComments).mockReturnValueOnce(
    new Promise(resolve => {
      answer = () => resolve(reply)
    }),
  )
  const reloading = comments.list.refresh({ silent: true })
  vi.mocked(createMarketComment).mockResolvedValue({ data: { id: 2 } } as never)
  await comments.send.run('跌')
  answer()
  await reloading
  expect(comments.threads.map(({ comment }) => comment.text)).toEqual(['跌', '涨'])
  expect(comments.total).toBe(2)
})

test('all comments can be loaded, also a single one on the last page', async () => {
  const records = Array.from(
    { length: 41 },
    (_, index) => ({ id: index + 1, nickname: '', content: '' }) as MarketCommentRecord,
  )
  vi.mocked(getMarketComments).mockImplementation(
    async ({ page = 1, limit = 20 }) =>
      ({ data: { list: records.slice((page - 1) * limit, page * limit), total: records.length } }) as never,
  )
  const comments = await openComments()

  // 9: ends the test if there is always more.
  for (let page = 2; comments.hasMore && page < 9; page++) await comments.list.loadMore()
  expect(comments.threads).toHaveLength(41)
})

const createRow = (id: number, content: string, parent_id = 0) =>
  ({ id, content, parent_id, nickname: '', reply_to_nickname: '' }) as MarketCommentRecord
const oldRow = createRow(1, '涨')
const newRow = createRow(2, '跌')
const newReply = createRow(2, '跌', 1)

test.each([
  ['comment', 'its id', { id: 2 }, [['跌'], ['涨']], 2],
  ['comment', 'the newest comments', { list: [newRow, oldRow], total: 2 }, [['跌'], ['涨']], 2],
  ['comment', 'nothing', null, [['跌'], ['涨']], 2],
  ['reply', 'its id', { id: 2 }, [['涨', '跌']], 1],
  ['reply', 'the newest comments', { list: [oldRow, newReply], total: 1 }, [['涨', '跌']], 1],
  ['reply', 'only newer comments', { list: [createRow(3, '平')], total: 2 }, [['平'], ['涨', '跌']], 2],
])("shows the user's %s when the server sends %s", async (kind, sent, data, threads, total) => {
  let rows = [oldRow]
  vi.mocked(getMarketComments).mockImplementation(async () => ({ data: { list: rows, total: rows.length } }) as never)
  vi.mocked(createMarketComment).mockImplementation(async () => {
    rows = [newRow, oldRow]
    return { data } as never
  })
  const comments = await openComments()
  const { comment } = comments.threads[0]!
  if (kind === 'reply') comments.startReply(comment, comment)
  const reload = vi.spyOn(comments.list, 'refresh')
  await comments.send.run('跌')

  expect(comments.threads.map(thread => [thread.comment, ...thread.replies].map(({ text }) => text))).toEqual(threads)
  expect(comments.total).toBe(total)
  expect(comments.expanded.has(comment.key)).toBe(kind === 'reply')
  // Without its id, the comment can't be liked.
  expect(reload).toHaveBeenCalledTimes(['nothing', 'only newer comments'].includes(sent) ? 1 : 0)
})
