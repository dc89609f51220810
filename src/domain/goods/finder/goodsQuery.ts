import type { GoodsListQuery, GoodsSortOrder, StoreType } from '@/api/goods'
import type { Paging } from '@/api/parameters'
import { parseTypedNumber } from '@/platform/typedNumber'

export interface GoodsFilter {
  minPrice: string
  maxPrice: string
  storeTypes: StoreType[]
  brands: string[]
  /** Selected values of each parameter. */
  params: Record<string, string[]>
}

export const createEmptyFilter = (): GoodsFilter => ({
  minPrice: '',
  maxPrice: '',
  storeTypes: [],
  brands: [],
  params: {},
})

export const hasFilters = ({ minPrice, maxPrice, storeTypes, brands, params }: GoodsFilter) =>
  Boolean(minPrice || maxPrice) || [storeTypes, brands, ...Object.values(params)].some(values => values.length)

export interface GoodsSearch {
  keyword: string
  cateId?: string
  merId?: string
  order: GoodsSortOrder
  /** Sorts by price, in place of `order`. */
  priceDirection?: 'up' | 'down'
  /** `gold_supplier` or `field_certified`; empty for all merchants. */
  merchantTag: string
  filter: GoodsFilter
}

const priceOrders = { up: 'price_asc', down: 'price_desc' } as const

/** All query fields that this search can set. The compiler reports missing ones. */
type SearchQuery = {
  [Name in Exclude<keyof GoodsListQuery, keyof Paging | 'cate_pid' | 'coupon_id'>]: GoodsListQuery[Name]
}

/** In yuan, the lower price first. The user may have typed them the other way round. */
function readPriceRange({ minPrice, maxPrice }: GoodsFilter) {
  const min = parseTypedNumber(minPrice)
  const max = parseTypedNumber(maxPrice)
  const isSwapped = min !== undefined && max !== undefined && min > max
  return isSwapped ? [max, min] : [min, max]
}

/** The query for the server, without empty filters. */
export function toQuery(search: GoodsSearch): SearchQuery {
  const { priceDirection, filter } = search
  const { storeTypes, brands } = filter
  const [lowestPrice, highestPrice] = readPriceRange(filter)
  const params = Object.entries(filter.params).filter(([, values]) => values.length)
  return {
    keyword: search.keyword.trim() || undefined,
    cate_id: search.cateId || undefined,
    mer_id: search.merId || undefined,
    order: (priceDirection ? priceOrders[priceDirection] : search.order) || undefined,
    merchant_tag: search.merchantTag || undefined,
    price_on: lowestPrice?.toString(),
    price_off: highestPrice?.toString(),
    store_types: storeTypes.length ? storeTypes : undefined,
    brands: brands.length ? brands : undefined,
    params: params.length ? Object.fromEntries(params) : undefined,
  }
}
