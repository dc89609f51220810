import { expect, test } from 'vitest'
import { hasFilters, createEmptyFilter, toQuery } from './goodsQuery'

const search = { keyword: '', order: '', merchantTag: '', filter: createEmptyFilter() } as const
const withoutUndefined = (query: object) => JSON.parse(JSON.stringify(query)) as object

test('the query contains only the filters that are set, with the lower price first; sorting by price replaces the order; a parameter without values is no filter', () => {
  expect(withoutUndefined(toQuery(search))).toEqual({})
  expect(
    withoutUndefined(toQuery({ ...search, keyword: ' RTX 4090 ', cateId: '3', order: 'sales', priceDirection: 'up' })),
  ).toEqual({ keyword: 'RTX 4090', cate_id: '3', order: 'price_asc' })
  const filter = {
    minPrice: '20000',
    maxPrice: '15000',
    storeTypes: ['official' as const],
    brands: [],
    params: { 显存: ['24G'], 散热: [] },
  }
  expect(withoutUndefined(toQuery({ ...search, filter }))).toEqual({
    price_on: '15000',
    price_off: '20000',
    store_types: ['official'],
    params: { 显存: ['24G'] },
  })
  const onlyMaxPrice = { ...createEmptyFilter(), maxPrice: '2万' }
  expect(withoutUndefined(toQuery({ ...search, filter: onlyMaxPrice }))).toEqual({ price_off: '20000' })
  expect([createEmptyFilter(), filter, { ...createEmptyFilter(), params: { 显存: [] } }].filter(hasFilters)).toEqual([
    filter,
  ])
})
