import type { MarketBrand, MarketCategory } from '@/api/market'
import { readCategories } from '@/domain/market/product'
import { parseFigure } from '@/platform/typedFigure'
import type { Option } from '@/ui/option'

/** The brands of a category, and those that name none. */
export const readBrands = (brands: readonly MarketBrand[], category: string) => brands
  .filter(({ id, name, category_code: own }) => id && name && (!own || own.toLowerCase() === category.toLowerCase()))
  .map(({ id, name }): Option => ({ value: id, label: name }))

/** They are written like categories. */
export const readConditions = (rows: readonly MarketCategory[]) => readCategories(rows).map(({ code, name }): Option<string> => ({ value: code, label: name }))

/** 1,200.50 is a price, 12a and -3 are none. */
export function readEntryPrice(typed: string) {
  const price = parseFigure(typed)
  return price !== undefined && price >= 0 ? price : undefined
}
