import type { CouponOffer } from '@/api/coupons'

const kinds = ['通用劵', '品类券']
const actions = ['立即领取', '已领取', '已领完']

/** 2026.06.18-2026.07.18, or only the day on which it ends. */
export const couponDates = (...days: (string | undefined)[]) =>
  days.filter(Boolean).map(day => day!.slice(0, 10).replaceAll('-', '.')).join('-')

/** A coupon that can be taken, as `Coupon` shows it. */
export const showOffer = ({ coupon_price, use_min_price, type, title, start_time, end_time, is_use }: CouponOffer) => ({
  value: coupon_price,
  terms: `满${use_min_price}元可用`,
  kind: kinds[type] ?? '商品券',
  title,
  dates: couponDates(start_time, end_time),
  action: actions[is_use] ?? actions[0],
  off: Number(is_use) > 0,
})
