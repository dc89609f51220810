import type { MallGoodsItem, Shop } from '@/api/goods'

/** A product, ready for cards and rows. */
export interface Goods {
  id: string
  name: string
  picture: string
  /** URL of the shop's frame, which is laid over the picture. */
  frame: string
  price: number | string
  /** (含税), (不含税), or empty when the shop doesn't say. */
  taxLabel: string
  /** The shop's certificate: 金牌供应商, 实地认证商家. */
  badge: string
  merchantType: string
  warranty: string
  freeShipping: boolean
  soldOut: boolean
  /** Kind of sale: 秒杀, 砍价, 拼团. Empty for normal sales. */
  sale: string
}

/** By `activity.type`. */
const saleLabels: Record<number, string> = { 1: '秒杀', 2: '砍价', 3: '拼团' }

export const GOLD_SUPPLIER = '金牌供应商'

/**
 * The server sends the id in one of four fields, and 0 for none. Undefined without an id: lists then never take two
 * products for the same one.
 */
export const getGoodsId = (item: Pick<MallGoodsItem, 'product_id' | 'spu_id' | 'id' | 'store_product_id'>) =>
  item.product_id || item.spu_id || item.id || item.store_product_id || undefined

export const toGoods = (item: MallGoodsItem): Goods => ({
  id: String(getGoodsId(item) ?? ''),
  name: item.store_name ?? '',
  picture: item.image ?? '',
  frame: item.border_pic ?? '',
  price: item.price ?? '', // `Price` shows it as unknown
  taxLabel: getTaxLabel(item.is_tax_included),
  badge: getBadge(item),
  merchantType: getMerchantType(item),
  warranty: Number(item.warranty_years) > 0 ? `${item.warranty_years}年质保` : '',
  freeShipping: [item.is_free_shipping, item.delivery_free].includes(1),
  soldOut: item.stock === 0,
  sale: saleLabels[item.activity?.type ?? 0] ?? '',
})

/**
 * Reads a field from the shop's record, otherwise from the product. A `null` in the shop's record counts as a value.
 */
const getShopField = <Field extends keyof Shop>(item: MallGoodsItem, field: Field) =>
  item.merchant?.[field] === undefined ? item[field] : item.merchant[field]

function getBadge(item: MallGoodsItem) {
  const tags = getShopField(item, 'merchant_tags') ?? []
  if (tags.includes('gold_supplier')) return GOLD_SUPPLIER
  return tags.includes('field_certified') ? '实地认证商家' : ''
}

function getMerchantType(item: MallGoodsItem) {
  const typeName = item.merchant?.type_name || item.type_name
  if (typeName) return typeName
  if (getShopField(item, 'is_trader') === 1) return '官方自营'
  return Number(getShopField(item, 'type_id')) === 2 ? '企业入驻' : '个人入驻'
}

/** Tag colour for a merchant type. */
export function getMerchantTagKind(type: string) {
  if (type.includes('企业')) return 'info'
  return /自营|官方/.test(type) ? 'accent' : 'success'
}

/** 1: included, 2: not included, 0: the shop doesn't say. */
function getTaxLabel(isTaxIncluded = 0) {
  if (!isTaxIncluded) return ''
  return isTaxIncluded === 1 ? '(含税)' : '(不含税)'
}
