/*
 * Keeps a record of referrals for each user: whether they are a promoter, whom they referred, and
 * which orders earned them commission. Readers go through `promotionOf`, which first adds newly
 * referred people. A purchase passes through `recordCommission`, which enters the commission both
 * here and, as frozen money, in the wallet. A refund passes through `reduceCommission`, which
 * lowers the two together. The order id links both entries.
 */
import type { World } from '.'
import { goodsOf, isOnSale, productOf } from './goods'
import { isGiftBag } from './merchantFields'
import type { Purchase, ShopOrder } from './orders'
import { DEMO_UID, FIRST_GENERATED_UID } from './seed/people'
import { addFrozenCommission, reduceFrozenCommission } from './wallet'
import { worldStateById } from './worldState'

const DAY_SECONDS = 86400

interface ReferredUser {
  uid: number
  joined_at: number
  /** 1: referred by the promoter, 2: referred by a user of level 1. */
  level: 1 | 2
}

interface PromotedOrder {
  order_id: number
  uid: number
  created_at: number
  name: string
  /** Cents, like `commission`. */
  pay: number
  commission: number
}

interface Promotion {
  isPromoter: boolean
  people: ReferredUser[]
  orders: PromotedOrder[]
}

/** 何以川 has referred 38 users with 126 orders. */
function seedPromotion(world: World): Promotion {
  // Newest first: index 0 joined one day before the start, index 37 about 86 days before. Each
  // fourth one (index 3, 7, …) has level 2, which makes 9 of 38.
  const people = Array.from({ length: 38 }, (_, index): ReferredUser => ({
    uid: FIRST_GENERATED_UID + index * 3,
    joined_at: world.startedAt - (index * 2.3 + 1) * DAY_SECONDS,
    level: index % 4 === 3 ? 2 : 1,
  }))
  const goods = [...goodsOf(world).products.values()]
    .filter(product => isOnSale(world, product) && !product.activity)
    .slice(0, 40)
  // The factors 7 and 5 scatter goods and buyers. With 40 goods, all of them occur before one
  // repeats, and so do the 38 buyers. The ids fall from 9126 to 9001, in step with the dates.
  const orders = Array.from({ length: 126 }, (_, index): PromotedOrder => {
    const { store_name, skus } = goods[(index * 7) % goods.length]!
    const pay = skus[0]!.price
    return {
      order_id: 9126 - index,
      uid: people[(index * 5) % people.length]!.uid,
      created_at: world.startedAt - Math.round((index * 0.7 + 0.2) * DAY_SECONDS),
      name: store_name,
      pay,
      commission: Math.round(pay / 100), // 1 %
    }
  })
  return { isPromoter: true, people, orders }
}

const promotions = worldStateById('promotions', (uid, world): Promotion =>
  uid === DEMO_UID ? seedPromotion(world) : { isPromoter: false, people: [], orders: [] },
)

/**
 * Reading also updates: users who name `uid` as `referrer` are added at the front once, with the
 * time of this call as `joined_at`. Callers change the returned object to store their results.
 */
export function promotionOf(world: World, uid: number): Promotion {
  const promotion = promotions(world, uid)
  for (const person of world.people.values()) {
    if (person.referrer === uid && !promotion.people.some(one => one.uid === person.uid))
      promotion.people.unshift({ uid: person.uid, joined_at: world.now(), level: 1 })
  }
  return promotion
}

/** Buying a gift bag (礼包) makes the buyer a promoter (分销员). Other orders earn commission for the referrer. */
export function recordCommission(world: World, { uid, created_at, orders }: Purchase) {
  const { referrer, nickname } = world.people.get(uid)!
  const productsOf = (order: ShopOrder) =>
    order.lines.map(({ product_id, count }) => ({ product: productOf(world, product_id)!, count }))
  // Comes before the check of the referrer, so that a buyer whom nobody referred becomes a
  // promoter too.
  if (orders.flatMap(productsOf).some(({ product }) => isGiftBag(world, product)))
    promotionOf(world, uid).isPromoter = true
  if (!referrer || !promotionOf(world, referrer).isPromoter) return
  for (const order of orders) {
    // `extension` is the commission for one piece, in cents.
    const commission = productsOf(order).reduce((sum, { product, count }) => sum + product.extension * count, 0)
    // An order without commission gets no entry in either place. Two pieces with an `extension` of
    // 500 give 1000 cents.
    if (!commission) continue
    const { order_id, lines, pay } = order
    const name = lines[0]!.info.product.store_name
    promotionOf(world, referrer).orders.unshift({ order_id, uid, created_at, name, pay, commission })
    addFrozenCommission(world, referrer, commission, `${nickname} 下单返佣`, order_id)
  }
}

/** Reduces the commission after a refund. `share` is the part of the commission that remains, from 0 to 1. */
export function reduceCommission(world: World, { order_id, purchase: { uid } }: ShopOrder, share: number) {
  const { referrer } = world.people.get(uid)!
  if (!referrer) return
  // The wallet decides: if it reports no frozen commission for this order, the list stays as it
  // is.
  const hadFrozenCommission = reduceFrozenCommission(world, referrer, order_id, share)
  if (!hadFrozenCommission) return
  const promotion = promotionOf(world, referrer)
  // `share` applies to the stored amounts, so 1000 becomes 500 at 0.5, and 250 if 0.5 follows
  // again. At 0 the empty array drops the order from the list.
  promotion.orders = promotion.orders.flatMap(order => {
    if (order.order_id !== order_id) return order
    return share
      ? { ...order, pay: Math.round(order.pay * share), commission: Math.round(order.commission * share) }
      : []
  })
}
