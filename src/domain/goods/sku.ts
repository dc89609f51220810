/** One thing that can be bought: one value for each attribute, in their order. */
interface SkuValues {
  values: readonly string[]
  stock: number
}

/** What the sheet that chooses a variant reads of it; money in yuan. */
export interface SheetSku extends SkuValues {
  unique: string
  price: number | string
  /** The points, where something is paid with them. */
  ot_price?: number | string
  svip_price?: number | string
  down_price?: number | string
  /** How many there are for this sale. */
  quota_show?: number
  image?: string
}

/** What follows from choosing one value: the others stay as they are where that exists, and is in stock if anything is. */
export function chooseValue<Sku extends SkuValues>(skus: readonly Sku[], chosen: Sku, attribute: number, value: string): Sku {
  const fitting = skus.filter(sku => sku.values[attribute] === value)
  const same = ({ values }: Sku) => values.filter((one, at) => at === attribute || one === chosen.values[at]).length
  const exact = fitting.find(sku => same(sku) === sku.values.length)
  if (exact) return exact
  return fitting.sort((one, other) => Number(other.stock > 0) - Number(one.stock > 0) || same(other) - same(one))[0] ?? chosen
}

export interface Limits {
  once_min_count?: number
  once_max_count?: number
}

/** How many can be taken at once. The shop's limits count only together. */
export function countRange({ once_min_count: least = 0, once_max_count: most = 0 }: Limits, stock: number) {
  const limited = least > 0 && most > 0
  return { min: limited ? least : 1, max: Math.max(1, Math.min(stock || 999_999, limited ? most : Infinity)) }
}

export const limitText = ({ once_min_count: least = 0, once_max_count: most = 0 }: Limits) =>
  least > 0 && most > 0 ? `${least}件起购，最多${most}件` : ''
