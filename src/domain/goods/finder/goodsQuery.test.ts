import { expect, test } from 'vitest'
import { hasFilters, createEmptyFilter, toQuery } from './goodsQuery'
import type { GoodsSearch } from './goodsQuery'

const search = { keyword: '', order: '', merchantTag: '', filter: createEmptyFilter() } as const
const filter = {
  minPrice: '20000',
  maxPrice: '15000',
  storeTypes: ['official' as const],
  brands: [],
  params: { 显存: ['24G'], 散热: [] },
}
/** The parameters that are sent. */
const getQuery = (changes: Partial<GoodsSearch>) =>
  JSON.parse(JSON.stringify(toQuery({ ...search, ...changes }))) as object

test('the query contains only what is set', () => {
  expect(getQuery({})).toEqual({})
  expect(getQuery({ keyword: ' RTX 4090 ', cateId: '3' })).toEqual({ keyword: 'RTX 4090', cate_id: '3' })
})

test('sorting by price replaces the order', () => {
  expect(getQuery({ order: 'sales', priceDirection: 'up' })).toEqual({ order: 'price_asc' })
})

test('the lower price comes first, and a parameter without values is left out', () => {
  expect(getQuery({ filter })).toEqual({
    price_on: '15000',
    price_off: '20000',
    store_types: ['official'],
    params: { 显存: ['24G'] },
  })
  expect(getQuery({ filter: { ...createEmptyFilter(), maxPrice: '2万' } })).toEqual({ price_off: '20000' })
})

test('a parameter without values is no filter', () => {
  const withoutValues = { ...createEmptyFilter(), params: { 显存: [] } }
  expect([createEmptyFilter(), filter, withoutValues].map(hasFilters)).toEqual([false, true, false])
})
