import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { sendRequest } from '@/platform/http'
import { useAppStore } from '@/session/store'
import { getUserComputeBeans } from './beans'
import { getMarketHome, getMarketProductBrands, getMarketSearch } from './market'
import { getMarketPredictionRecords, getMarketPredictions, getUserPredictionPower } from './predictions'

vi.mock('@/platform/http', () => ({ sendRequest: vi.fn() }))

async function readReply<Data>(call: () => Promise<{ data: Data }>, data: unknown) {
  setActivePinia(createPinia())
  useAppStore().UPDATE_LOGIN('own-login')
  vi.mocked(sendRequest).mockResolvedValueOnce({ status: 200, data })
  return (await call()).data
}

const noEarlierSearches: string[] = []

test('reads brands from a single list, or from the list of the category', async () => {
  const [gpuBrand, memoryBrand] = [
    { id: 1, name: '甲' },
    { id: 2, name: '乙' },
  ]
  const readNames = async (category: string, data: object) =>
    (await readReply(() => getMarketProductBrands(category), structuredClone(data))).map(({ name }) => name)
  for (const data of [
    { list: [gpuBrand, memoryBrand] },
    { brands: [gpuBrand, memoryBrand] },
    [gpuBrand, memoryBrand],
  ]) {
    expect(await readNames('memory', data)).toEqual(['甲', '乙'])
  }
  const brandsByCategory = { gpu: [gpuBrand], memory: [memoryBrand] }
  expect(await readNames('memory', brandsByCategory)).toEqual(['乙'])
  expect(await readNames('cpu', brandsByCategory)).toEqual([])
})

// Numbers up to 1 are fractions, unless both shares add up to 100.
test.each([
  [
    { yes_pct: 0.55, no_pct: 0.45 },
    { yes_pct: 55, no_pct: 45 },
  ],
  [{ yes_pct: 0.285 }, { yes_pct: 28.5 }],
  [
    { yes_pct: 1, no_pct: 99 },
    { yes_pct: 1, no_pct: 99 },
  ],
  [{ yes_pct: 1 }, { yes_pct: 100 }],
  [
    { yes_pct: '45%', no_pct: '55%' },
    { yes_pct: 45, no_pct: 55 },
  ],
])('converts the shares %j to percentages', async (received, shares) => {
  expect((await readReply(() => getMarketPredictions('gpu'), [received])).list[0]).toMatchObject(shares)
  expect(await readReply(() => getMarketPredictionRecords(1), received)).toMatchObject(shares)
})

test('reads price changes in search results, which are fractions or percentages', async () => {
  // `change_pct_24h` is always a percentage.
  const rates = [{ rate: 0.024 }, { rate: '0.5%' }, { change_pct: -5 }, { change_pct_24h: 0.3 }]
  const { products } = await readReply(() => getMarketSearch('H100', noEarlierSearches), { products: rates })
  expect(products.map(({ change_pct_24h }) => change_pct_24h)).toEqual([2.4, 0.5, -5, 0.3])
})

test('reads an empty reply as an empty record', async () => {
  expect(await readReply(() => getMarketSearch('x', noEarlierSearches), [])).toMatchObject({
    products: [],
    guess_news: [],
  })
  expect(await readReply(() => getMarketHome('x'), null)).toMatchObject({ products: [], news: [] })
  expect(await readReply(getUserPredictionPower, [])).toMatchObject({ summary: {}, records: [] })
  expect(await readReply(getUserComputeBeans, [])).toEqual({})
})
