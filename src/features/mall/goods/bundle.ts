import type { BundleProduct, DiscountBundle, GoodsSku } from '@/api/goods'
import { toCents } from '@/domain/money/amount'

/** What somebody takes of a bundle: for each product its variant, and whether it is taken at all. */
interface BundleChoice {
  product: BundleProduct
  sku: GoodsSku
  checked: boolean
}

/** At first everything, in the variant that is in stock. */
export const chooseAll = ({ discountsProduct }: DiscountBundle): BundleChoice[] => discountsProduct.map(product => ({
  product,
  sku: product.skus.find(({ stock }) => stock > 0) ?? product.skus[0]!,
  checked: true,
}))

/** The first product of some bundles has to be taken. */
export const isFixed = ({ type }: DiscountBundle, place: number) => type === 1 && place === 0

/** In cents: what is to be paid, and how much less that is than alone. */
export function sumUp(choices: readonly BundleChoice[]) {
  const taken = choices.filter(({ checked }) => checked)
  const price = taken.reduce((sum, { sku }) => sum + toCents(sku.price), 0)
  return { count: taken.length, price, saved: taken.reduce((sum, { sku }) => sum + toCents(sku.ot_price), 0) - price }
}

export const isSoldOut = ({ is_limit, limit_num }: DiscountBundle) => is_limit === 1 && limit_num <= 0
