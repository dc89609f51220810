import { expect, test } from 'vitest'
import { isFiltered, noFilter, toQuery } from './goodsQuery'

const search = { keyword: '', order: '', merchantTag: '', filter: noFilter() } as const
const asked = (query: object) => JSON.parse(JSON.stringify(query)) as object

test('a search asks only for what it narrows', () => {
  expect(asked(toQuery(search))).toEqual({})
  expect(asked(toQuery({ ...search, keyword: ' RTX 4090 ', cateId: '3', order: 'sales', price: 'up' }))).toEqual({ keyword: 'RTX 4090', cate_id: '3', order: 'price_asc' })
  const filter = { minPrice: '20000', maxPrice: '15000', storeTypes: ['official' as const], brands: [], params: { 显存: ['24G'], 散热: [] } }
  expect(asked(toQuery({ ...search, filter }))).toEqual({ price_on: '15000', price_off: '20000', store_types: ['official'], params: { 显存: ['24G'] } })
  expect([noFilter(), filter, { ...noFilter(), params: { 显存: [] } }].filter(isFiltered)).toEqual([filter])
})
