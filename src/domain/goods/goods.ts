import type { MallGoodsItem, Shop } from '@/api/goods'

/** A product as cards and rows show it. */
export interface Goods {
  id: string
  name: string
  picture: string
  /** A frame that the shop lays over the picture. */
  frame: string
  price: number | string
  /** (含税), (不含税), or nothing where the shop doesn't say. */
  tax: string
  /** What the shop is known for: 金牌供应商, 实地认证商家. */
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

/** 0 is no id. In lists, products without one are all different. */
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

/** The shop's own record comes first; null says that it has nothing, whatever the product says. */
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

/** Which tint a merchant type wears. */
export function merchantKind(type: string) {
  if (type.includes('企业')) return 'info'
  return /自营|官方/.test(type) ? 'accent' : 'success'
}

function taxText(included = 0) {
  if (!included) return ''
  return included === 1 ? '(含税)' : '(不含税)'
}
