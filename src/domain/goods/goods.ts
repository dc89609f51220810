import type { MallGoodsItem, Shop } from '@/api/goods'

/** A product, ready for cards and rows. */
export interface Goods {
  id: string
  name: string
  picture: string
  /** Address of the shop's frame, which covers the picture. */
  frame: string
  price: number | string
  /** (含税), (不含税), or empty when the shop doesn't say. */
  tax: string
  /** The shop's certificate: 金牌供应商, 实地认证商家. */
  badge: string
  merchantType: string
  warranty: string
  freeShipping: boolean
  soldOut: boolean
  /** 秒杀, 砍价, 拼团. */
  sale: string
}

const sales: Record<number, string> = { 1: '秒杀', 2: '砍价', 3: '拼团' }

export const GOLD_SUPPLIER = '金牌供应商'

/** Undefined without an id: such products are never equal. 0 isn't an id. */
export const goodsId = ({ product_id, spu_id, id, store_product_id }: Pick<MallGoodsItem, 'product_id' | 'spu_id' | 'id' | 'store_product_id'>) =>
  product_id || spu_id || id || store_product_id || undefined

export const readGoods = (item: MallGoodsItem): Goods => ({
  id: String(goodsId(item) ?? ''),
  name: item.store_name ?? '',
  picture: item.image ?? '',
  frame: item.border_pic ?? '',
  price: item.price ?? 0,
  tax: taxText(item.is_tax_included),
  badge: badgeText(item),
  merchantType: merchantTypeText(item),
  warranty: item.warranty_years ? `${item.warranty_years}年质保` : '',
  freeShipping: [item.is_free_shipping, item.delivery_free].includes(1),
  soldOut: item.stock === 0,
  sale: sales[item.activity?.type ?? 0] ?? '',
})

/** The shop's record comes first. Its `null` means "none" and overrides the product's field. */
const ofShop = <Field extends keyof Shop>(item: MallGoodsItem, field: Field) =>
  item.merchant?.[field] === undefined ? item[field] : item.merchant[field]

function badgeText(item: MallGoodsItem) {
  const tags = ofShop(item, 'merchant_tags') ?? []
  if (tags.includes('gold_supplier')) return GOLD_SUPPLIER
  return tags.includes('field_certified') ? '实地认证商家' : ''
}

function merchantTypeText(item: MallGoodsItem) {
  const named = item.merchant?.type_name || item.type_name
  if (named) return named
  if (ofShop(item, 'is_trader') === 1) return '官方自营'
  return Number(ofShop(item, 'type_id')) === 2 ? '企业入驻' : '个人入驻'
}

/** Tag colour for a merchant type. */
export function merchantKind(type: string) {
  if (type.includes('企业')) return 'info'
  return /自营|官方/.test(type) ? 'accent' : 'success'
}

function taxText(included = 0) {
  if (!included) return ''
  return included === 1 ? '(含税)' : '(不含税)'
}
