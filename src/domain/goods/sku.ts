import type { GoodsDetail } from '@/api/goods'

/**
 * Gives a product without variants one variant. Removes bundles in which a product has none, because a bundle is bought
 * by the ids of its products' variants.
 */
export async function normalizeSkus<Reply extends { data: GoodsDetail }>(request: Promise<Reply>) {
  const reply = await request
  const { skus, price, ot_price = '', stock = 0, image, discounts } = reply.data
  if (!skus.length) skus.push({ unique: '', values: [], price, ot_price: String(ot_price), stock, image })
  reply.data.discounts = discounts.filter(({ discountsProduct }) =>
    discountsProduct.every(product => product.skus.length),
  )
  return reply
}

/** A variant. `values` has one value for each attribute, in their order. */
interface SkuValues {
  values: readonly string[]
  stock: number
}

/** Fields of a variant that `SkuSheet` shows. Prices are in yuan. */
export interface SheetSku extends SkuValues {
  /** The variant's id. */
  unique: string
  price: number | string
  /** The price in points, for products that are paid with points. */
  ot_price?: number | string
  /** The price for paying members. */
  svip_price?: number | string
  /** The deposit of a presale. */
  down_price?: number | string
  /** Stock for this sale. */
  quota_show?: number
  image?: string
}

const removeSeparators = (text: string) => text.replace(/[\s/,，、;；]/g, '')

/** Finds a variant that was selected before. If its id no longer exists, the texts are compared. */
export const findSelectedSku = <Sku extends SkuValues & { unique: string }>(
  skus: readonly Sku[],
  { unique, sku }: { unique: string; sku: string },
) =>
  skus.find(one => one.unique === unique) ??
  skus.find(({ values }) => removeSeparators(values.join('')) === removeSeparators(sku))

/**
 * Returns the variant after choosing one value. Keeps the other values if that variant exists; otherwise prefers
 * variants in stock, then the most similar one.
 */
export function selectSkuByValue<Sku extends SkuValues>(
  skus: readonly Sku[],
  chosen: Sku,
  attributeIndex: number,
  value: string,
): Sku {
  const candidates = skus.filter(sku => sku.values[attributeIndex] === value)
  const countMatches = ({ values }: Sku) =>
    values.filter((one, index) => index === attributeIndex || one === chosen.values[index]).length
  const exactMatch = candidates.find(sku => countMatches(sku) === sku.values.length)
  if (exactMatch) return exactMatch
  const inStock = candidates.filter(({ stock }) => stock > 0)
  const preferred = inStock.length ? inStock : candidates
  const [mostSimilar] = preferred.sort((one, other) => countMatches(other) - countMatches(one))
  return mostSimilar ?? chosen
}

export interface Limits {
  once_min_count?: number
  once_max_count?: number
}

const MAX_QUANTITY = 999_999

/**
 * The quantity that can be bought at once. The shop's minimum and maximum only count if both are set. A stock of 0 sets
 * no limit, because sold-out products can't be bought anyway.
 */
export function getQuantityRange(
  { once_min_count: minCount = 0, once_max_count: maxCount = 0 }: Limits,
  stock: number,
) {
  const hasLimits = minCount > 0 && maxCount > 0
  return {
    min: hasLimits ? minCount : 1,
    max: Math.max(1, Math.min(stock || MAX_QUANTITY, hasLimits ? maxCount : Infinity)),
  }
}

/** Empty without limits. */
export const getLimitText = ({ once_min_count: minCount = 0, once_max_count: maxCount = 0 }: Limits) =>
  minCount > 0 && maxCount > 0 ? `${minCount}件起购，最多${maxCount}件` : ''
