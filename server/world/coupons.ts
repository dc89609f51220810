import type { World } from '.'
import { refuse } from '../routes'
import { goodsOf } from './goods'
import type { Product } from './goods'
import { DEMO_UID } from './seed/people'
import { worldState } from './worldState'

/** A coupon that users can take. Amounts are in cents. */
export interface Coupon {
  coupon_id: number
  /** 0: the platform's coupon, valid in all shops. */
  mer_id: number
  /** 0: all products, 1: some categories, 2: some products. */
  type: 0 | 1 | 2
  title: string
  price: number
  /** Minimum purchase. */
  min_price: number
  /** Categories of any level. */
  cate_ids: number[]
  product_ids: number[]
  /** 0: valid from the day on which a user takes it. */
  start_time: number
  end_time: number
  /** Number of coupons left. */
  left: number
  /** 5: for paying members. */
  send_type: 0 | 5
}

/** A coupon that a user has taken. */
export interface UserCoupon {
  coupon_user_id: number
  uid: number
  coupon_id: number
  taken_at: number
  used: boolean
}

interface Coupons {
  offers: Coupon[]
  userCoupons: UserCoupon[]
}

const coupons = worldState('coupons', (world): Coupons => {
  const { categories, products } = goodsOf(world)
  const inDays = (days: number) => world.now() + days * 86400
  const category = (name: string) => categories.find(({ cate_name }) => cate_name === name)!.store_category_id
  const graphicsCard = [...products.values()].find(({ store_name }) => store_name.startsWith('RTX 4090 24G 涡轮'))!
  const coupon = (
    coupon_id: number,
    title: string,
    price: number,
    min: number,
    more: Partial<Coupon> = {},
  ): Coupon => ({
    coupon_id,
    mer_id: 0,
    type: 0,
    title,
    price: price * 100,
    min_price: min * 100,
    cate_ids: [],
    product_ids: [],
    start_time: inDays(-2),
    end_time: inDays(30),
    left: 500,
    send_type: 0,
    ...more,
  })
  return {
    offers: [
      coupon(1, '618 整机满减券', 200, 5000, { mer_id: 3 }),
      coupon(2, '内存硬盘专场', 80, 2000, { type: 1, cate_ids: [category('内存'), category('硬盘')] }),
      coupon(3, 'RTX 4090 单品立减', 300, 10000, {
        mer_id: 3,
        type: 2,
        product_ids: [graphicsCard.product_id],
        start_time: 0,
        end_time: inDays(12),
      }),
      coupon(4, '新客首单立减', 30, 500, { start_time: 0, end_time: inDays(6), left: 0 }),
      coupon(5, '鼎新老客回馈', 80, 2000, { mer_id: 3 }),
      coupon(6, '会员专享券', 120, 3000, { send_type: 5 }),
    ],
    userCoupons: [3, 6].map((coupon_id, index) => ({
      coupon_user_id: 31 + index,
      uid: DEMO_UID,
      coupon_id,
      taken_at: inDays(-1),
      used: false,
    })),
  }
})

export const couponsOf = (world: World) => coupons.of(world)

/** Whether a coupon applies to a product. Coupons never apply to flash sales and group buys. */
export function isCouponValidFor(world: World, { mer_id, type, cate_ids, product_ids }: Coupon, product: Product) {
  if (product.product_type === 1 || product.product_type === 4) return false
  if (mer_id && mer_id !== product.mer_id) return false
  if (type === 2) return product_ids.includes(product.product_id)
  return type === 0 || cate_ids.some(id => getCategoryPath(world, product).includes(id))
}

/** A product's category and all categories above it. */
export function getCategoryPath(world: World, { cate_id }: Product) {
  for (const topCategory of goodsOf(world).categories) {
    for (const subcategory of topCategory.children) {
      if (subcategory.children.some(leaf => leaf.store_category_id === cate_id))
        return [topCategory.store_category_id, subcategory.store_category_id, cate_id]
    }
  }
  return [cate_id]
}

/**
 * The `type` in replies about the user's own coupons. `Coupon.type` has other numbers. 0: whole shop, 1: some of its
 * products, 10: all products, 11: some categories. No coupon here has 12, several shops.
 */
export function couponKind({ mer_id, type }: Coupon) {
  if (mer_id) return type === 2 ? 1 : 0
  return 10 + type // the platform has no coupons of type 2
}

/** Some coupons are for paying members only. */
export const canTakeCoupon = (world: World, uid: number, { send_type }: Coupon) =>
  send_type !== 5 || world.people.get(uid)?.is_svip === 1

export const hasCoupon = (world: World, uid: number | undefined, coupon_id: number) =>
  couponsOf(world).userCoupons.some(one => one.uid === uid && one.coupon_id === coupon_id)

/** Each user gets a coupon only once. */
export function giveCoupon(world: World, uid: number, coupon_id: number) {
  const { userCoupons } = couponsOf(world)
  if (hasCoupon(world, uid, coupon_id)) return
  userCoupons.push({
    coupon_user_id: Math.max(30, ...userCoupons.map(one => one.coupon_user_id)) + 1,
    uid,
    coupon_id,
    taken_at: world.now(),
    used: false,
  })
}

/** Idempotent: a repeated request finds the coupon already taken. */
export function takeCoupon(world: World, uid: number, coupon_id: number) {
  if (hasCoupon(world, uid, coupon_id)) return
  const offer = couponsOf(world).offers.find(one => one.coupon_id === coupon_id) ?? refuse('优惠券不存在')
  if (offer.end_time <= world.now()) refuse('优惠券已过期')
  if (!offer.left) refuse('优惠券已领完')
  if (!canTakeCoupon(world, uid, offer)) refuse('该优惠券为会员专享，开通会员后可领取')
  offer.left -= 1
  giveCoupon(world, uid, coupon_id)
}

/** Takes unused coupons back. */
export function takeBackCoupons(world: World, uid: number, coupons: readonly Coupon[]) {
  const { userCoupons } = couponsOf(world)
  for (const coupon of coupons) {
    const index = userCoupons.findIndex(one => one.uid === uid && one.coupon_id === coupon.coupon_id && !one.used)
    if (index < 0) continue
    userCoupons.splice(index, 1)
    coupon.left += 1
  }
}
