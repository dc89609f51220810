import type { GoodsDetail } from '@/api/goods'

/**
 * Gives products without variants one variant. Removes bundles that contain a product without variants, because they
 * can't be bought.
 */
export async function withSkus<Reply extends { data: GoodsDetail }>(call: Promise<Reply>) {
  const reply = await call
  const { skus, price, ot_price = '', stock = 0, image, discounts } = reply.data
  if (!skus.length) skus.push({ unique: '', values: [], price, ot_price: String(ot_price), stock, image })
  reply.data.discounts = discounts.filter(({ discountsProduct }) => discountsProduct.every(product => product.skus.length))
  return reply
}

/** A variant. `values` has one value for each attribute, in their order. */
interface SkuValues {
  values: readonly string[]
  stock: number
}

/** Fields of a variant that `SkuSheet` shows. Prices are in yuan. */
export interface SheetSku extends SkuValues {
  unique: string
  price: number | string
  /** The price in points, for products that are paid with points. */
  ot_price?: number | string
  svip_price?: number | string
  down_price?: number | string
  /** Stock for this sale. */
  quota_show?: number
  image?: string
}

const plain = (text: string) => text.replace(/[\s/,，、;；]/g, '')

/** Finds a variant that was chosen before. Without its id, the text of the choice is compared. */
export const findSku = <Sku extends SkuValues & { unique: string }>(skus: readonly Sku[], { unique, sku }: { unique: string, sku: string }) =>
  skus.find(one => one.unique === unique) ?? skus.find(({ values }) => plain(values.join('')) === plain(sku))

/**
 * Returns the variant after choosing one value. Keeps the other values if that variant exists; otherwise prefers
 * variants in stock, then the most similar one.
 */
export function chooseValue<Sku extends SkuValues>(skus: readonly Sku[], chosen: Sku, attribute: number, value: string): Sku {
  const candidates = skus.filter(sku => sku.values[attribute] === value)
  const countSame = ({ values }: Sku) => values.filter((one, index) => index === attribute || one === chosen.values[index]).length
  const exact = candidates.find(sku => countSame(sku) === sku.values.length)
  if (exact) return exact
  return candidates.sort((one, other) => Number(other.stock > 0) - Number(one.stock > 0) || countSame(other) - countSame(one))[0] ?? chosen
}

export interface Limits {
  once_min_count?: number
  once_max_count?: number
}

/** The quantity that can be taken at once. The shop's minimum and maximum only count if both are set. */
export function countRange({ once_min_count: minCount = 0, once_max_count: maxCount = 0 }: Limits, stock: number) {
  const limited = minCount > 0 && maxCount > 0
  return { min: limited ? minCount : 1, max: Math.max(1, Math.min(stock || 999_999, limited ? maxCount : Infinity)) }
}

export const limitText = ({ once_min_count: minCount = 0, once_max_count: maxCount = 0 }: Limits) =>
  minCount > 0 && maxCount > 0 ? `${minCount}件起购，最多${maxCount}件` : ''
