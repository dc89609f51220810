import type { LineInfo } from '@/api/orders'

interface OrderLineSummary {
  name: string
  picture: string
  spec: string
  price: string
  isPresale: boolean
  isMemberPrice: boolean
}

/**
 * Texts and price of an ordered product. The price depends on the kind of sale, see `LineInfo.product_type`. `type` is
 * the order's kind, by default the product's.
 */
export function toLineSummary({ product, productAttr, productPresell, productPresellAttr, productAssistAttr, activeSku, product_type }: LineInfo, type = product_type): OrderLineSummary {
  const prices: Record<number, string | undefined> = { 2: productPresellAttr?.presell_price, 3: productAssistAttr?.assist_price, 4: activeSku?.active_price }
  return {
    name: (type === 2 && productPresell?.store_name) || product.store_name,
    picture: (type === 2 && productPresellAttr?.image) || productAttr.image || product.image,
    spec: productAttr.sku,
    price: prices[type] || productAttr.price,
    isPresale: type === 2,
    isMemberPrice: productAttr.show_svip_price,
  }
}

/** Delivery time of a presale: 支付尾款后15天内. The checkout passes shorter texts. For the numbers, see `LineInfo`. */
export function getPresaleDeliveryTime({ productPresell }: LineInfo, [afterFullPayment, afterFinalPayment] = ['支付成功后', '支付尾款后']) {
  if (!productPresell) return ''
  const { presell_type, delivery_type, delivery_day } = productPresell
  const afterPayment = presell_type === 1 ? afterFullPayment : afterFinalPayment
  return `${delivery_type === 1 ? afterPayment : '预售结束后'}${delivery_day}天内`
}
