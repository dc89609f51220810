import type { World } from '.'
import { refuse } from '../routes'
import { seedGoods } from './seed/goods'
import { worldState } from './worldState'

/** A variant. Amounts are in cents. */
export interface Sku {
  /** Id of the variant in requests. */
  unique: string
  /** One value per attribute, in the order of `attributes`. */
  values: string[]
  price: number
  /** Original price. */
  ot_price: number
  /** Price for paying members. */
  svip_price?: number
  /** Deposit of a presale. */
  down_price?: number
  stock: number
  /** Pieces sold since the server started. Tells how many were sold while a merchant edited the `stock`. */
  sold?: number
  /** Pieces that a sale started with. */
  quota?: number
  image: string
}

/**
 * 0: ordinary, 1: flash sale, 2: presale, 4: group buy. Each sale is a separate product with its own prices and stock.
 */
export type ProductType = 0 | 1 | 2 | 4

export interface Activity {
  activity_id: number
  start_time: number
  stop_time: number
  presale?: {
    /** 1: full payment, 2: deposit first. */
    presell_type: 1 | 2
    final_start_time: number
    final_end_time: number
    /** Delivery time counts from 1: the payment, 2: the end of the presale. */
    delivery_type: 1 | 2
    delivery_day: number
  }
  groupBuy?: {
    /** How many buyers a team needs. */
    people: number
    /** How long a new team can wait for its buyers. */
    hours: number
    teams: Team[]
  }
}

export interface Team {
  team_id: number
  /** The first one started the team. */
  uids: number[]
  stop_time: number
}

export interface Product {
  product_id: number
  product_type: ProductType
  mer_id: number
  /** Third-level category. */
  cate_id: number
  store_name: string
  store_info: string
  image: string
  slider_image: string[]
  /** URL of a video. */
  video_link: string
  unit_name: string
  brand: string
  attributes: { name: string; values: string[] }[]
  /** Lists show the first variant. It is preselected on the product page. */
  skus: Sku[]
  /** Values for filters. */
  filterValues: Record<string, string>
  /** Parameters in the description. */
  params: { name: string; value: string }[]
  /** HTML. */
  content: string
  warranty_years: number
  /**
   * Freight per order in cents. Only counts for products without a freight template (`temp_id` in `merchantFields.ts`).
   */
  postage: number
  /** 0: unknown, 1: included, 2: not included. */
  is_tax_included: 0 | 1 | 2
  /** Smallest and largest quantity per order. 0: no limit. */
  once_min_count: number
  once_max_count: number
  sales: number
  browse: number
  /** Commission for recommending it, in cents. */
  extension: number
  created_at: number
  /** False: off the shelf. Carts still contain it as unavailable. */
  is_show: boolean
  /** A remote service without delivery. */
  is_remote: boolean
  activity?: Activity
}

export interface Category {
  store_category_id: number
  cate_name: string
  pic: string
  children: Category[]
}

/** Several products at a lower total price. */
export interface Bundle {
  discount_id: number
  title: string
  /** 1: the first product is mandatory. */
  type: 0 | 1
  items: { product_id: number; price: number }[]
  /** 0: no end. */
  stop_time: number
  /** 1: only `limit_num` more can be sold. */
  is_limit: 0 | 1
  limit_num: number
}

export interface Goods {
  categories: Category[]
  products: Map<number, Product>
  bundles: Bundle[]
}

const goods = worldState('goods', (world): Goods => seedGoods(world.now()))

/** All products of the mall. */
export const goodsOf = (world: World) => goods.of(world)

export const productOf = (world: World, product_id: unknown) => goodsOf(world).products.get(Number(product_id))

/** By id of a presale or group buy. */
export const productOfActivity = (world: World, type: ProductType, activity_id: unknown) =>
  [...goodsOf(world).products.values()].find(
    ({ product_type, activity }) => product_type === type && activity?.activity_id === Number(activity_id),
  )

export const stockOf = ({ skus }: Product) => skus.reduce((sum, { stock }) => sum + stock, 0)

export const skuOf = (product: Product | undefined, unique: unknown) =>
  product?.skus.find(sku => sku.unique === String(unique))

/** Whether it is on the shelf, and its sale is active. */
export function isOnSale(world: World, { is_show, activity }: Product) {
  const now = world.now()
  return is_show && (!activity || (activity.start_time <= now && now < activity.stop_time))
}

/** Why `isOnSale` is false. */
export const getUnavailableReason = (product?: Product) =>
  product?.is_show && product.activity ? '活动已结束' : '已下架'

interface StockItem {
  product_id: number
  unique: string
  count: number
}

/** Takes the stock for an order. Refuses and takes nothing if any piece is missing. `returnStock` undoes it. */
export function takeStock(world: World, items: readonly StockItem[]) {
  const needed = new Map<Sku, { product: Product; count: number }>()
  for (const { product_id, unique, count } of items) {
    const product = productOf(world, product_id)
    const sku = skuOf(product, unique)
    if (!product || !sku || !isOnSale(world, product))
      refuse(`“${product?.store_name ?? '商品'}”${getUnavailableReason(product)}`)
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

/** Returns the stock of a cancelled order or of returned goods. */
export function returnStock(world: World, items: readonly StockItem[]) {
  for (const { product_id, unique, count } of items) {
    const product = productOf(world, product_id)
    const sku = skuOf(product, unique)
    if (!product || !sku) continue
    sku.stock += count
    sku.sold = (sku.sold ?? 0) - count
    product.sales = Math.max(0, product.sales - count)
  }
}

/** Yuan in replies, such as 19800.00. */
export const formatYuanWithCents = (cents: number) => (cents / 100).toFixed(2)

/** Yuan without empty decimals, such as 19800 or 99.90. */
export const formatYuan = (cents: number) => formatYuanWithCents(cents).replace('.00', '')
