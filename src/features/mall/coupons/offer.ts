import type { CouponOffer } from '@/api/coupons'
import { couponDates } from '@/domain/orders/couponDates'

const kinds = ['通用券', '品类券']
const actions = ['立即领取', '已领取', '已领完']

/** Props of `Coupon` for a coupon that can be claimed. */
export const showOffer = ({ coupon_price, use_min_price, type, title, start_time, end_time, is_use }: CouponOffer) => ({
  value: coupon_price,
  terms: `满${use_min_price}元可用`,
  kind: kinds[type] ?? '商品券',
  title,
  dates: couponDates(start_time, end_time),
  action: actions[is_use] ?? actions[0],
  off: is_use > 0,
})
