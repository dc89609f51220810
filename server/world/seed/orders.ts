import type { World } from '..'
import { addressesOf } from '../addresses'
import { priceLines } from '../checkout'
import { createPurchase } from '../createPurchase'
import { goodsOf } from '../goods'
import { COMPLETED, setOrderState, SHIPPED } from '../orders'
import type { Orders, Purchase } from '../orders'
import { sendParcel } from '../parcels'

interface Seed {
  /** Beginning of the product's name, and the quantity. */
  goods: [name: string, count: number][]
  /** Seconds ago. */
  ago: number
  /** 0: unpaid, 2: shipped, 3: received and to review, 4: completed. */
  state: 0 | 2 | 3 | 4
  /** Discount by coupons in yuan. */
  coupon?: number
}

const HOUR = 3600

/** Orders of 何以川, oldest first. */
const seeds: Seed[] = [
  { goods: [['EPYC 9654', 2]], ago: 700 * HOUR, state: 4 },
  { goods: [['3.84T U.2 企业级', 4]], ago: 190 * HOUR, state: 3 },
  { goods: [['DDR5 64G RECC 4800', 16]], ago: 70 * HOUR, state: 2 },
  {
    goods: [
      ['4U 八卡整机准系统', 1],
      ['ConnectX-7 400G 单口网卡 现货', 2],
    ],
    ago: 42 * HOUR,
    state: 2,
  },
  {
    goods: [
      ['RTX 4090 24G 涡轮双宽', 2],
      ['DDR5 64G RECC 4800', 8],
      ['3.84T U.2 企业级', 2],
    ],
    ago: 240,
    state: 0,
    coupon: 200,
  },
]

export function seedOrders(world: World): Orders {
  const storedOrders: Orders = { lastId: 899, purchases: [] }
  for (const seed of seeds) addOrder(world, storedOrders, seed)
  return storedOrders
}

function addOrder(world: World, storedOrders: Orders, { goods, ago, state, coupon = 0 }: Seed) {
  const uid = 7 // 何以川
  const orderedAt = world.startedAt - ago
  const products = [...goodsOf(world).products.values()]
  const lines = goods.map(([name, cart_num]) => {
    const product = products.find(({ store_name }) => store_name.startsWith(name))!
    const sku = product.skus[0]!
    // 1: goes to the checkout, not into the cart.
    const line = { cart_id: 0, uid, product_id: product.product_id, unique: sku.unique, cart_num, is_new: 1 as const }
    return { line, product, sku, price: sku.price, isMemberPrice: false }
  })
  const checkout = priceLines(world, uid, lines, {
    cart_id: [],
    address_id: addressesOf(world, uid)[0]!.address_id,
    pickupShopIds: [],
    use_coupon: {},
    use_integral: false,
  })
  checkout.shops[0]!.coupon = coupon * 100
  checkout.pay -= coupon * 100
  const purchase = createPurchase(storedOrders, uid, checkout, orderedAt)
  if (state) markShipped(purchase, orderedAt, state)
}

/**
 * Marks a purchase as paid after a minute, and its orders as shipped after 5 hours. With the states 3 and 4, they are
 * received after 60 hours.
 */
function markShipped(purchase: Purchase, orderedAt: number, state: 2 | 3 | 4) {
  Object.assign(purchase, { paid_at: orderedAt + 60, paymentMethod: 'wechat' })
  for (const order of purchase.orders) {
    const shippedAt = orderedAt + 5 * HOUR
    // A tracking event every 10 hours.
    order.parcel = sendParcel({ ...order, address: purchase.receiver.user_address }, shippedAt, 10 * HOUR)
    setOrderState(order, state, state === SHIPPED ? shippedAt : orderedAt + 60 * HOUR)
    if (state === COMPLETED) for (const line of order.lines) line.reviewed = true
  }
}
