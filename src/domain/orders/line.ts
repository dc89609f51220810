import type { LineInfo } from '@/api/orders'

interface ReadLine {
  name: string
  picture: string
  spec: string
  price: string
  isPresale: boolean
  isMemberPrice: boolean
}

/** The price depends on the kind of sale. `type` is the order's; without it, the product's own is used. */
export function readLine({ product, productAttr, productPresell, productPresellAttr, productAssistAttr, activeSku, product_type }: LineInfo, type = product_type): ReadLine {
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

/** Delivery time of a presale: 支付尾款后15天内. The checkout passes shorter texts for the two payments. */
export function presaleDelivery({ productPresell }: LineInfo, [whole, rest] = ['支付成功后', '支付尾款后']) {
  if (!productPresell) return ''
  const { presell_type, delivery_type, delivery_day } = productPresell
  const paid = presell_type === 1 ? whole : rest
  return `${delivery_type === 1 ? paid : '预售结束后'}${delivery_day}天内`
}
