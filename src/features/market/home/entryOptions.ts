import { findRows, firstGiven, firstTruthy, isRecord } from '@/domain/fields'
import { readCategories } from '@/domain/market/product'
import { parseFigure } from '@/platform/typedFigure'
import type { Option } from '@/ui/option'

/** The brands of a category, and those that name none. */
export const readBrands = (answer: unknown, category: string): Option[] => findRows(answer, 'list', 'items', 'brands', category).filter(isRecord).flatMap((row) => {
  const its = String(firstTruthy(row, 'category_code', 'category') ?? '').trim().toLowerCase()
  if (its && its !== category.toLowerCase()) return []
  const id = String(firstGiven(row, 'id', 'brand_id') ?? '').trim()
  const label = String(firstTruthy(row, 'name', 'brand_name', 'title') ?? '').trim()
  return id && label ? { value: Number.isFinite(Number(id)) ? Number(id) : id, label } : []
})

/** They are written like categories. */
export const readConditions = (answer: unknown) => readCategories(answer).map(({ code, name }): Option<string> => ({ value: code, label: name }))

/** 1,200.50 is a price, 12a and -3 are none. */
export function readEntryPrice(typed: string) {
  const price = parseFigure(typed)
  return price !== undefined && price >= 0 ? price : undefined
}
