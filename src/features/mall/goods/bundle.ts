import type { BundleProduct, DiscountBundle, GoodsSku } from '@/api/goods'
import { toCents } from '@/domain/money/amount'

/** A product in a bundle, with the chosen variant. The user can leave it out. */
interface BundleChoice {
  product: BundleProduct
  sku: GoodsSku
  checked: boolean
}

/** Initially includes all products, with variants that are in stock. */
export const chooseAll = ({ discountsProduct }: DiscountBundle): BundleChoice[] => discountsProduct.map(product => ({
  product,
  sku: product.skus.find(({ stock }) => stock > 0) ?? product.skus[0]!,
  checked: true,
}))

/** In some bundles, the first product can't be left out. */
export const isFixed = ({ type }: DiscountBundle, index: number) => type === 1 && index === 0

/** In cents: the price, and the savings compared to buying the products separately. */
export function sumUp(choices: readonly BundleChoice[]) {
  const taken = choices.filter(({ checked }) => checked)
  const price = taken.reduce((sum, { sku }) => sum + toCents(sku.price), 0)
  return { count: taken.length, price, saved: taken.reduce((sum, { sku }) => sum + toCents(sku.ot_price), 0) - price }
}

export const isSoldOut = ({ is_limit, limit_num }: DiscountBundle) => is_limit === 1 && limit_num <= 0
