// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { createApp } from 'vue'
import { getMarketComments } from '@/api/news'
import type { MarketCommentRecord } from '@/api/news'
import { pageKey } from '@/platform/pages'
import { useMarketComments } from './useMarketComments'

vi.mock('@/api/news')

test('all comments can be loaded, also a single one on the last page', async () => {
  setActivePinia(createPinia())
  const records = Array.from({ length: 41 }, (_, index) => ({ id: index + 1, nickname: '', content: '' }) as MarketCommentRecord)
  vi.mocked(getMarketComments).mockImplementation(async ({ page = 1, limit = 20 }) =>
    ({ data: { list: records.slice((page - 1) * limit, page * limit), total: records.length } }) as never)
  const app = createApp({})
  app.provide(pageKey, { visible: { value: true }, scroller: { value: undefined } } as never)
  const comments = app.runWithContext(() => useMarketComments({ category: 'gpu' }))
  await vi.waitFor(() => expect(comments.list.loading).toBe(false))

  for (let page = 2; comments.hasMore && page < 9; page++) await comments.list.loadMore() // 9: ends the test if there is always more
  expect(comments.threads).toHaveLength(41)
})
