import type { World } from '.'
import { refuse } from '../routes'
import { seedGoods } from './seed/goods'
import { state } from './state'

/** One thing that can be bought. All money is in whole cents. */
export interface Sku {
  /** What the app names it by. */
  unique: string
  /** One value for each of the product's attributes, in their order. */
  values: string[]
  price: number
  /** What it cost before. */
  ot_price: number
  /** For members of the mall. */
  svip_price?: number
  /** What is paid at once in a presale with a deposit. */
  down_price?: number
  stock: number
  /** How many went since the world began; its merchant may have put in others. */
  sold?: number
  /** How many there were for a sale. */
  quota?: number
  image: string
}

/** 0 ordinary, 1 flash sale, 2 presale, 4 group buy. Each of these is a product of its own, with its own prices and stock. */
export type ProductType = 0 | 1 | 2 | 4

export interface Activity {
  activity_id: number
  start_time: number
  stop_time: number
  presale?: {
    /** 1 everything at once, 2 a deposit first. */
    presell_type: 1 | 2
    final_start_time: number
    final_end_time: number
    /** Sent so many days after: 1 the payment, 2 the presale's end. */
    delivery_type: 1 | 2
    delivery_day: number
  }
  groupBuy?: {
    /** How many people make a group. */
    people: number
    hours: number
    teams: Team[]
  }
}

export interface Team {
  team_id: number
  /** Who began it is the first. */
  uids: number[]
  stop_time: number
}

export interface Product {
  product_id: number
  product_type: ProductType
  mer_id: number
  /** The third-level category. */
  cate_id: number
  store_name: string
  store_info: string
  image: string
  slider_image: string[]
  /** A film about it. */
  video_link: string
  unit_name: string
  brand: string
  attributes: { name: string, values: string[] }[]
  /** The first one is shown in lists, and chosen when the product is opened. */
  skus: Sku[]
  /** What lists can be narrowed by. */
  traits: Record<string, string>
  /** What the description tells. */
  params: { name: string, value: string }[]
  /** HTML. */
  content: string
  warranty_years: number
  /** For one order, in cents, where its merchant has chosen no freight template. */
  postage: number
  is_tax_included: 0 | 1 | 2
  /** How many one order takes; 0 is no limit. */
  once_min_count: number
  once_max_count: number
  sales: number
  browse: number
  /** What somebody earns who recommends it, in cents. */
  extension: number
  created_at: number
  /** Taken off the shelf, it can't be bought; who has it in the cart still sees it there. */
  is_show: boolean
  /** Done from afar: nothing is sent. */
  is_remote: boolean
  activity?: Activity
}

export interface Category {
  store_category_id: number
  cate_name: string
  pic: string
  children: Category[]
}

/** Several products together, for less. */
export interface Bundle {
  discount_id: number
  title: string
  /** 1: the first product has to be taken, the others can be left out. */
  type: 0 | 1
  items: { product_id: number, price: number }[]
  /** 0 for ever. */
  stop_time: number
  is_limit: 0 | 1
  limit_num: number
}

export interface Goods {
  categories: Category[]
  products: Map<number, Product>
  bundles: Bundle[]
}

const goods = state('goods', (world): Goods => seedGoods(world.now()))

/** Everything that the mall sells. */
export const goodsOf = (world: World) => goods.of(world)

export const productOf = (world: World, product_id: unknown) => goodsOf(world).products.get(Number(product_id))

/** By the number of a presale or a group buy. */
export const productOfActivity = (world: World, type: ProductType, activity_id: unknown) =>
  [...goodsOf(world).products.values()].find(({ product_type, activity }) => product_type === type && activity?.activity_id === Number(activity_id))

export const stockOf = ({ skus }: Product) => skus.reduce((sum, { stock }) => sum + stock, 0)

export const skuOf = (product: Product | undefined, unique: unknown) => product?.skus.find(sku => sku.unique === String(unique))

/** Whether it is on the shelf, and its sale is going on. */
export function isSold(world: World, { is_show, activity }: Product) {
  const now = world.now()
  return is_show && (!activity || (activity.start_time <= now && now < activity.stop_time))
}

/** Why it isn't. */
export const whyGone = (product?: Product) => product?.is_show && product.activity ? '活动已结束' : '已下架'

interface Wanted {
  product_id: number
  unique: string
  count: number
}

/** Takes goods for an order: all of them, or none and a refusal. `putStockBack` undoes it. */
export function takeStock(world: World, wanted: readonly Wanted[]) {
  const needed = new Map<Sku, { product: Product, count: number }>()
  for (const { product_id, unique, count } of wanted) {
    const product = productOf(world, product_id)
    const sku = skuOf(product, unique)
    if (!product || !sku || !isSold(world, product)) refuse(`“${product?.store_name ?? '商品'}”${whyGone(product)}`)
    if (!Number.isInteger(count) || count < 1) refuse('购买数量不正确')
    needed.set(sku, { product, count: (needed.get(sku)?.count ?? 0) + count })
  }
  for (const [{ stock }, { product, count }] of needed) {
    if (stock < count) refuse(stock ? `“${product.store_name}”只剩${stock}件` : `“${product.store_name}”已售罄`)
  }
  for (const [sku, { product, count }] of needed) {
    sku.stock -= count
    sku.sold = (sku.sold ?? 0) + count
    product.sales += count
  }
}

/** For an order that was cancelled, or goods that came back. */
export function putStockBack(world: World, wanted: readonly Wanted[]) {
  for (const { product_id, unique, count } of wanted) {
    const product = productOf(world, product_id)
    const sku = skuOf(product, unique)
    if (!product || !sku) continue
    sku.stock += count
    sku.sold = (sku.sold ?? 0) - count
    product.sales = Math.max(0, product.sales - count)
  }
}

/** Yuan, as replies carry them: 19800.00 */
export const yuan = (cents: number) => (cents / 100).toFixed(2)

/** The same where somebody is still shopping: 19800, 99.90 */
export const shopPrice = (cents: number) => yuan(cents).replace('.00', '')
