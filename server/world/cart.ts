import type { World } from '.'
import { goodsOf, productOf, skuOf } from './goods'
import type { Bundle, Product, Sku } from './goods'
import { DEMO_UID } from './seed/people'
import { worldState } from './worldState'

/** A product in the cart or at the checkout. */
interface CartLine {
  cart_id: number
  uid: number
  product_id: number
  /** Id of the variant. */
  unique: string
  cart_num: number
  /** 1: bought directly. The line is at the checkout, not in the cart. */
  is_new: 0 | 1
  /** The bundle that determines the price. */
  discount_id?: number
  /** The team of a group buy. 0: starts a new one. */
  team_id?: number
}

interface Carts {
  lastId: number
  lines: CartLine[]
}

const carts = worldState('carts', (world): Carts => {
  const { products } = goodsOf(world)
  const findProduct = (name: string) => [...products.values()].find(({ store_name }) => store_name.startsWith(name))!
  /** Beginning of the product's name, and quantity. */
  const seeds = [
    ['RTX 4090 24G 涡轮双宽', 2],
    ['DDR5 64G RECC 4800', 8],
    ['3.84T U.2 企业级', 2],
    ['EPYC 9654', 1],
    ['ConnectX-7 400G 单口网卡 工程', 1],
  ] as const
  return {
    lastId: 10 + seeds.length,
    lines: seeds.map(([name, cart_num], index) => {
      const { product_id, skus } = findProduct(name)
      return { cart_id: 11 + index, uid: DEMO_UID, product_id, unique: skus[0]!.unique, cart_num, is_new: 0 }
    }),
  }
})

/** All lines of the user, at the checkout as well, oldest first. */
export const cartOf = (world: World, uid: number) => carts.of(world).lines.filter(line => line.uid === uid)

export function addCartLine(world: World, line: Omit<CartLine, 'cart_id'>): CartLine {
  const storedCarts = carts.of(world)
  const newLine = { ...line, cart_id: ++storedCarts.lastId }
  storedCarts.lines.push(newLine)
  return newLine
}

/** Removes ordered or deleted lines. Ignores those of other users. */
export function removeCartLines(world: World, uid: number, ids: readonly number[]) {
  const storedCarts = carts.of(world)
  storedCarts.lines = storedCarts.lines.filter(line => line.uid !== uid || !ids.includes(line.cart_id))
}

export interface PricedLine {
  line: CartLine
  product: Product
  sku: Sku
  bundle?: Bundle
  /** Price per piece for this user, in cents. */
  price: number
  /** `price` is the price for paying members. */
  isMemberPrice: boolean
}

/** The line's product and price for this user. Undefined if the product or this variant was deleted. */
export function priceLine(world: World, line: CartLine): PricedLine | undefined {
  const product = productOf(world, line.product_id)
  const sku = skuOf(product, line.unique)
  if (!product || !sku) return undefined
  const bundle = goodsOf(world).bundles.find(({ discount_id }) => discount_id === line.discount_id)
  const discount = bundle ? getBundleDiscount(world, bundle, line.product_id) : 0
  const isMemberPrice = !bundle && sku.svip_price !== undefined && world.people.get(line.uid)?.is_svip === 1
  return {
    line,
    product,
    sku,
    bundle,
    isMemberPrice,
    price: isMemberPrice ? sku.svip_price! : Math.max(1, sku.price - discount),
  }
}

/** Discount of a bundle on each variant of a product, in cents. The bundle's price is for the first variant. */
export function getBundleDiscount(world: World, { items }: Bundle, product_id: number) {
  const price = items.find(item => item.product_id === product_id)?.price
  return price === undefined ? 0 : Math.max(0, productOf(world, product_id)!.skus[0]!.price - price)
}
