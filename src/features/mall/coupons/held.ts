import type { UserCoupon } from '@/api/coupons'
import { couponDates } from '@/domain/orders/couponDates'

const kinds: Record<number, string> = { 0: '店铺券', 1: '商品券', 10: '通用券', 11: '品类券', 12: '跨店券' }

/** A coupon that somebody has, as `Coupon` shows it. */
export const showHeld = ({ coupon_price, use_min_price, coupon_title, start_time, end_time, status, coupon }: UserCoupon) => ({
  value: coupon_price,
  terms: `满${use_min_price}元可用`,
  kind: kinds[coupon?.type ?? 1] ?? '商品券',
  title: coupon_title,
  dates: couponDates(start_time, end_time),
  action: ['去使用', '已使用', '已过期'][status]!,
  gold: status === 0 && coupon?.send_type === 5,
  off: status > 0,
})
