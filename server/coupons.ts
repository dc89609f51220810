import type { CouponOffer } from '@/api/coupons'
import { createRoutes, paged, reply } from './routes'
import type { World } from './world'
import { couponFits, couponsOf, takeCoupon } from './world/coupons'
import type { Coupon } from './world/coupons'
import { productOf, shopPrice } from './world/goods'

export const routes = createRoutes()

const dateText = (seconds: number) => new Date(seconds * 1000).toLocaleDateString('sv-SE')

function toOffer(world: World, coupon: Coupon, uid?: number): CouponOffer {
  const { coupon_id, price, min_price, type, title, start_time, end_time, left } = coupon
  const isHeld = couponsOf(world).held.some(held => held.uid === uid && held.coupon_id === coupon_id)
  return {
    id: coupon_id,
    coupon_price: shopPrice(price),
    use_min_price: shopPrice(min_price),
    type,
    title,
    start_time: start_time ? dateText(start_time) : '',
    end_time: dateText(end_time),
    is_use: isHeld ? 1 : left ? 0 : 2,
  }
}

routes.open.get<{ list: CouponOffer[], count: number }>('coupon/lst', ({ world, user, query }) => {
  const product = productOf(world, query.product_id)
  const offers = couponsOf(world).offers.filter(coupon => coupon.end_time > world.now()
    && (!query.mer_id || coupon.mer_id === Number(query.mer_id))
    && (!query.product_id || (product && couponFits(world, coupon, product))))
  const { list, count } = paged(offers, query)
  return { list: list.map(coupon => toOffer(world, coupon, user?.uid)), count }
})

routes.post('coupon/receive/:id', ({ world, user, params }) => {
  takeCoupon(world, user.uid, Number(params.id))
  return reply('领取成功')
})
