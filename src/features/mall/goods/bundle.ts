import type { BundleProduct, DiscountBundle, GoodsSku } from '@/api/goods'
import { toCents } from '@/domain/money/amount'

/** A product in a bundle, with the chosen variant. The user can leave it out. */
interface BundleChoice {
  product: BundleProduct
  sku: GoodsSku
  checked: boolean
}

/** Initially includes all products, with variants that are in stock. */
export const selectAllProducts = ({ discountsProduct }: DiscountBundle): BundleChoice[] =>
  discountsProduct.map(product => ({
    product,
    sku: product.skus.find(({ stock }) => stock > 0) ?? product.skus[0]!,
    checked: true,
  }))

/** In bundles of type 1, the first product can't be left out. */
export const isRequired = ({ type }: DiscountBundle, index: number) => type === 1 && index === 0

/** In cents: the price, and the savings compared to buying the products separately (`ot_price`). */
export function getBundleTotal(choices: readonly BundleChoice[]) {
  const selected = choices.filter(({ checked }) => checked)
  const price = selected.reduce((sum, { sku }) => sum + toCents(sku.price), 0)
  const regularPrice = selected.reduce((sum, { sku }) => sum + toCents(sku.ot_price), 0)
  return { count: selected.length, price, saved: regularPrice - price }
}

/** `limit_num` is the number of bundles that are left. */
export const isBundleSoldOut = ({ is_limit, limit_num }: DiscountBundle) => is_limit === 1 && limit_num <= 0
