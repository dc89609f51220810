import type { MarketBrand, MarketCategory } from '@/api/market'
import { parseTypedPrice, toNumber } from '@/domain/market/numbers'
import { readCategories } from '@/domain/market/product'
import type { Option } from '@/ui/option'

// For `ProductSuggestionSheet`, where users suggest a product.

/** The brands of a category, and the brands that belong to no category. */
export const readBrands = (brands: readonly MarketBrand[], category: string) =>
  brands
    .filter(
      ({ id, name, category_code: brandCategory }) =>
        id && name && (!brandCategory || brandCategory.toLowerCase() === category.toLowerCase()),
    )
    .map(({ id, name }): Option => ({ value: id, label: name }))

/** The conditions that a product can have, such as 全新. The server sends them in the same form as categories. */
export const readConditions = (rows: readonly MarketCategory[]) =>
  readCategories(rows).map(({ code, name }): Option<string> => ({ value: code, label: name }))

/** The typed price of a product that the user suggests. Unlike other prices, it may be 0. */
export const readSuggestedPrice = (typed: string) => (toNumber(typed) === 0 ? 0 : parseTypedPrice(typed))
