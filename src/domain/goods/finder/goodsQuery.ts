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

export const createEmptyFilter = (): GoodsFilter => ({ minPrice: '', maxPrice: '', storeTypes: [], brands: [], params: {} })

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
type SearchQuery = { [Name in Exclude<keyof GoodsListQuery, keyof Paging | 'cate_pid' | 'coupon_id'>]: GoodsListQuery[Name] }

/** The query for the server, without empty filters. */
export function toQuery({ keyword, cateId, merId, order, priceDirection, merchantTag, filter }: GoodsSearch): SearchQuery {
  const { storeTypes, brands, params } = filter
  const [minPrice, maxPrice] = [filter.minPrice, filter.maxPrice].map(typed => parseTypedNumber(typed)?.toString())
  // `price_on` is the lower limit, `price_off` the upper one. The user may have typed them the other way round.
  const isSwapped = minPrice && maxPrice && Number(minPrice) > Number(maxPrice)
  const selectedParams = Object.entries(params).filter(([, values]) => values.length)
  return {
    keyword: keyword.trim() || undefined,
    cate_id: cateId || undefined,
    mer_id: merId || undefined,
    order: (priceDirection ? priceOrders[priceDirection] : order) || undefined,
    merchant_tag: merchantTag || undefined,
    price_on: (isSwapped ? maxPrice : minPrice) || undefined,
    price_off: (isSwapped ? minPrice : maxPrice) || undefined,
    store_types: storeTypes.length ? storeTypes : undefined,
    brands: brands.length ? brands : undefined,
    params: selectedParams.length ? Object.fromEntries(selectedParams) : undefined,
  }
}
