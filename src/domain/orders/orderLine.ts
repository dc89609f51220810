import type { LineInfo } from '@/api/orders'

interface OrderLineSummary {
  name: string
  picture: string
  spec: string
  price: string
  isPresale: boolean
  isMemberPrice: boolean
}

/** A kind of sale, as in `product_type`. */
export const PRESALE = 2

/**
 * Texts and price of an ordered product. `orderKind` is the order's kind of sale, by default the product's own. A
 * presale product counts as a presale in any order.
 */
export function toLineSummary(
  { product, productAttr, productPresell, productPresellAttr, productAssistAttr, activeSku, product_type }: LineInfo,
  orderKind = product_type,
): OrderLineSummary {
  const isPresale = product_type === PRESALE || orderKind === PRESALE
  const saleKind = isPresale ? PRESALE : orderKind
  /**
   * Prices by kind of sale: presale, assist (the price falls when friends help), group buy. All others have their price
   * in `productAttr`.
   */
  const specialPrices: Record<number, string | undefined> = {
    [PRESALE]: productPresellAttr?.presell_price,
    3: productAssistAttr?.assist_price,
    4: activeSku?.active_price,
  }
  return {
    name: (isPresale && productPresell?.store_name) || product.store_name,
    picture: (isPresale && productPresellAttr?.image) || productAttr.image || product.image,
    spec: productAttr.sku,
    price: specialPrices[saleKind] || productAttr.price,
    isPresale,
    isMemberPrice: productAttr.show_svip_price,
  }
}

/**
 * Delivery time of a presale: 支付尾款后15天内. Empty for other sales. The checkout passes shorter texts for the two
 * kinds of payment.
 */
export function getPresaleDeliveryTime(
  { productPresell }: LineInfo,
  [afterFullPayment, afterFinalPayment] = ['支付成功后', '支付尾款后'],
) {
  if (!productPresell) return ''
  const { presell_type, delivery_type, delivery_day } = productPresell
  const isPaidAtOnce = presell_type === 1
  const countsFromPayment = delivery_type === 1
  const afterPayment = isPaidAtOnce ? afterFullPayment : afterFinalPayment
  return `${countsFromPayment ? afterPayment : '预售结束后'}${delivery_day}天内`
}
