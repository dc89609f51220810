// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { createApp } from 'vue'
import { createMarketComment, getMarketComments } from '@/api/news'
import type { MarketCommentRecord } from '@/api/news'
import { pageKey } from '@/platform/pages'
import { useMarketComments } from './useMarketComments'

vi.mock('@/api/news')

vi.mock('@/platform/network', async importOriginal => ({ ...await importOriginal<object>(), isOnline: async () => true }))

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
  vi.mocked(getMarketComments).mockReturnValueOnce(new Promise((resolve) => { answer = () => resolve(reply) }))
  const reloading = comments.list.refresh({ silent: true })
  vi.mocked(createMarketComment).mockResolvedValue({ data: { id: 2 } } as never)
  await comments.send.run('跌')
  answer()
  await reloading
  expect(comments.threads.map(({ comment }) => comment.text)).toEqual(['跌', '涨'])
  expect(comments.total).toBe(2)
})

test('all comments can be loaded, also a single one on the last page', async () => {
  const records = Array.from({ length: 41 }, (_, index) => ({ id: index + 1, nickname: '', content: '' }) as MarketCommentRecord)
  vi.mocked(getMarketComments).mockImplementation(async ({ page = 1, limit = 20 }) =>
    ({ data: { list: records.slice((page - 1) * limit, page * limit), total: records.length } }) as never)
  const comments = await openComments()

  for (let page = 2; comments.hasMore && page < 9; page++) await comments.list.loadMore() // 9: ends the test if there is always more
  expect(comments.threads).toHaveLength(41)
})
