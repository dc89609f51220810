import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { createApp, effectScope, ref } from 'vue'
import { getMarketProductCandles, getMarketProductDetail, getMarketProductQuotes } from '@/api/market'
import type { MarketProductDetail } from '@/api/market'
import { pageKey } from '@/platform/pages'
import { useProduct } from './useProduct'

vi.mock('@/api/market')
vi.mock('@/platform/network', () => ({ isOnline: async () => true, onNetworkChange: () => () => {} }))

const noDetail: MarketProductDetail = {
  id: 0,
  code: '',
  name: '',
  brand: '',
  category_code: '',
  category_name: '',
  market_heat_label: '',
}
const prices = { price: '25,000', delta: '+9', rate: '+900%', heat: '高' }
const query = { id: '5090', name: '旧名', category: 'gpu', categoryName: '显卡', ...prices }
const names = { code: '5090', name: '旧名', categoryCode: 'gpu', category: '显卡' }
const noPrices = { price: '', delta: '--', rate: '--', heat: '--' }

function open() {
  const app = createApp({}).provide(pageKey, { visible: ref(true) } as never)
  return app.runWithContext(() => effectScope(true).run(() => useProduct(query))!)
}

beforeEach(() => {
  setActivePinia(createPinia())
  vi.mocked(getMarketProductQuotes).mockResolvedValue({ data: { list: [] } } as never)
  vi.mocked(getMarketProductCandles).mockResolvedValue({ data: { chart: { categories: [], series: [] } } } as never)
})

test.each([
  ['the address fills what the reply leaves out', {}, { ...names, ...noPrices }],
  [
    'the reply counts',
    {
      code: '5090D',
      name: '5090 D',
      category_code: 'card',
      category_name: '整卡',
      market_heat_label: '低',
      latest_price: 21_000,
    },
    { code: '5090D', name: '5090 D', categoryCode: 'card', category: '整卡', price: '21,000', heat: '低' },
  ],
])('%s', async (_, fields, product) => {
  vi.mocked(getMarketProductDetail).mockResolvedValue({ data: { ...noDetail, ...fields } } as never)
  const state = open()
  await vi.waitFor(() => expect(state.isSettled).toBe(true))
  expect(state.product).toMatchObject(product)
})

test('shows the prices in the address only until the first reply, also if that is a failure', async () => {
  vi.mocked(getMarketProductDetail).mockRejectedValue({ status: 400, message: '服务繁忙' })
  const state = open()
  expect(state.product).toMatchObject({ ...names, ...prices })
  await vi.waitFor(() => expect(state.isSettled).toBe(true))
  expect(state.product).toMatchObject({ ...names, ...noPrices })
})
