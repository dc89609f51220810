/*
 * Answers requests about coupons: which offers can be taken, taking one, the user's own coupons by
 * status, and those for new users. Offers and the coupons that users hold both come from
 * `couponsOf(world)` and are joined by `coupon_id`. Expiry is compared in raw times on the world's
 * clock; amounts and days become text only in the replies.
 */
import type { CouponOffer, NewUserCoupon, UserCoupon } from '@/api/coupons'
import { createRoutes, paged, reply } from './routes'
import type { World } from './world'
import { isCouponValidFor, couponKind, couponsOf, giveCoupon, hasCoupon, takeCoupon } from './world/coupons'
import type { Coupon } from './world/coupons'
import { productOf, formatYuan } from './world/goods'
import { formatDay } from './world/time'

export const routes = createRoutes()

/** 0: can be taken, 1: the user has it, 2: none left. */
function getUseState(world: World, { coupon_id, left }: Coupon, uid?: number) {
  // Checked before the stock, so that a user who took the last coupon sees 1, not 2.
  if (hasCoupon(world, uid, coupon_id)) return 1
  return left ? 0 : 2
}

function toOffer(world: World, coupon: Coupon, uid?: number): CouponOffer {
  const { coupon_id, price, min_price, type, title, start_time, end_time } = coupon
  return {
    id: coupon_id,
    coupon_price: formatYuan(price),
    use_min_price: formatYuan(min_price),
    type, // as in `Coupon`. Replies about the user's own coupons number it differently: see `couponKind`
    title,
    start_time: start_time ? formatDay(start_time) : '',
    end_time: formatDay(end_time),
    is_use: getUseState(world, coupon, uid),
  }
}

routes.public.get<{ list: CouponOffer[]; count: number }>('coupon/lst', ({ world, user, query }) => {
  const product = productOf(world, query.product_id)
  // An unknown product gives no offers, rather than all of them. A `mer_id` of "0" is a non-empty
  // string, so it does filter, for the platform's own coupons.
  const offers = couponsOf(world).offers.filter(
    coupon =>
      coupon.end_time > world.now() &&
      (!query.mer_id || coupon.mer_id === Number(query.mer_id)) &&
      (!query.product_id || (product && isCouponValidFor(world, coupon, product))),
  )
  return paged(offers, query, coupon => toOffer(world, coupon, user?.uid))
})

routes.post('coupon/receive/:id', ({ world, user, params }) => {
  // The result is not looked at, so a coupon that cannot be taken has to be refused by an
  // exception.
  takeCoupon(world, user.uid, Number(params.id))
  return reply('领取成功')
})

/** 0: can be used, 1: used, 2: expired. */
function getCouponStatus({ used }: { used: boolean }, { end_time }: Coupon, now: number) {
  // Used wins over expired: a used coupon stays 1 after its end time.
  if (used) return 1
  return end_time <= now ? 2 : 0
}

routes.get<{ list: UserCoupon[] }>('coupon/user', ({ world, user, query }) => {
  const status = Number(query.status) || 0
  const { offers, userCoupons } = couponsOf(world)
  // Every held coupon needs its offer, so expired offers must stay in `offers`.
  const ownCoupons = userCoupons
    .filter(({ uid }) => uid === user.uid)
    .map(userCoupon => ({ ...userCoupon, offer: offers.find(({ coupon_id }) => coupon_id === userCoupon.coupon_id)! }))
    .filter(userCoupon => getCouponStatus(userCoupon, userCoupon.offer, world.now()) === status)
    .sort((one, other) => other.taken_at - one.taken_at)
  return {
    list: paged(ownCoupons, query).list.map(({ coupon_user_id, coupon_id, taken_at, offer }): UserCoupon => {
      // Read before the check for `mer_id` 0, so `world.merchants` needs an entry for 0 too.
      const { mer_name, mer_avatar } = world.merchants.get(offer.mer_id)!
      return {
        coupon_user_id,
        coupon_id,
        coupon_price: formatYuan(offer.price),
        use_min_price: formatYuan(offer.min_price),
        coupon_title: offer.title,
        start_time: formatDay(offer.start_time || taken_at),
        end_time: formatDay(offer.end_time),
        status: status as UserCoupon['status'],
        coupon: { type: couponKind(offer), send_type: offer.send_type },
        // The platform's own coupons (`mer_id` 0) have no merchant.
        ...(offer.mer_id && { merchant: { mer_id: offer.mer_id, mer_name, mer_avatar } }),
      }
    }),
  }
})

/** Gives new users their coupons. */
routes.get<NewUserCoupon[]>('coupon/new_people', ({ world, user }) => {
  // New-user offers are recognised by the start of their title alone, so a renamed one is no
  // longer given.
  const offers = couponsOf(world).offers.filter(({ title }) => title.startsWith('新客'))
  for (const { coupon_id } of offers) giveCoupon(world, user.uid, coupon_id)
  return offers.map(offer => ({
    coupon_id: offer.coupon_id,
    title: offer.title,
    coupon_price: formatYuan(offer.price),
    use_min_price: formatYuan(offer.min_price),
    coupon_type: 1, // valid between two dates
    type: couponKind(offer),
    use_start_time: formatDay(world.now()),
    use_end_time: formatDay(offer.end_time),
  }))
})
