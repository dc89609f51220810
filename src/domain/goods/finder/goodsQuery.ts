import type { GoodsListQuery, GoodsOrder, StoreType } from '@/api/goods'
import type { Paging } from '@/api/parameters'
import { parseFigure } from '@/platform/typedFigure'

export interface GoodsFilter {
  minPrice: string
  maxPrice: string
  storeTypes: StoreType[]
  brands: string[]
  /** Wanted values of each parameter. */
  params: Record<string, string[]>
}

export const noFilter = (): GoodsFilter => ({ minPrice: '', maxPrice: '', storeTypes: [], brands: [], params: {} })

export const isFiltered = (filter: GoodsFilter) => Object.values(filter).some(value => typeof value === 'string' ? value : Object.values(value).flat().length)

export interface GoodsSearch {
  keyword: string
  cateId?: string
  merId?: string
  order: GoodsOrder
  /** Sorts by price, in place of `order`. */
  price?: 'up' | 'down'
  merchantTag: string
  filter: GoodsFilter
}

/** All query fields that this search can set. The compiler reports missing ones. */
type SearchQuery = { [Name in Exclude<keyof GoodsListQuery, keyof Paging | 'cate_pid' | 'coupon_id'>]: GoodsListQuery[Name] }

/** The query for the server, without empty filters. */
export function toQuery({ keyword, cateId, merId, order, price, merchantTag, filter }: GoodsSearch): SearchQuery {
  const { storeTypes, brands, params } = filter
  const [minPrice, maxPrice] = [filter.minPrice, filter.maxPrice].map(typed => parseFigure(typed)?.toString())
  const swapped = minPrice && maxPrice && Number(minPrice) > Number(maxPrice)
  const chosenParams = Object.entries(params).filter(([, values]) => values.length)
  return {
    keyword: keyword.trim() || undefined,
    cate_id: cateId || undefined,
    mer_id: merId || undefined,
    order: (price ? ({ up: 'price_asc', down: 'price_desc' } as const)[price] : order) || undefined,
    merchant_tag: merchantTag || undefined,
    price_on: (swapped ? maxPrice : minPrice) || undefined,
    price_off: (swapped ? minPrice : maxPrice) || undefined,
    store_types: storeTypes.length ? storeTypes : undefined,
    brands: brands.length ? brands : undefined,
    params: chosenParams.length ? Object.fromEntries(chosenParams) : undefined,
  }
}
