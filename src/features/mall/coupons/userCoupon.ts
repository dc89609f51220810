import type { UserCoupon } from '@/api/coupons'
import { formatCouponDates } from '@/domain/orders/formatCouponDates'
import { formatCouponTerms } from '@/domain/orders/formatCouponTerms'
import { chinaDay } from '@/screen/useReload'
import { getNow } from '@/ui/now'

/** By `status`. */
const actionTexts = ['去使用', '已使用', '已过期'] as const

/** `send_type` of coupons for paying members. */
export const FOR_MEMBERS = 5

/** By `coupon.type`. */
const kindLabels: Record<number, string> = { 0: '店铺券', 1: '商品券', 10: '通用券', 11: '品类券', 12: '跨店券' }

/** Reason why a coupon can't be used for any order yet; empty when it can. */
export function getCouponObstacle(
  { start_time, coupon }: Pick<UserCoupon, 'start_time' | 'coupon'>,
  isMember: boolean,
) {
  if (coupon?.send_type === FOR_MEMBERS && !isMember) return '开通会员后可用'
  // Both are dates, such as 2026-06-17.
  return start_time > chinaDay(getNow()) ? `${formatCouponDates(start_time)}起可用` : ''
}

/** Props of `Coupon` for a coupon that the user has. */
export const toUserCouponProps = (
  { coupon_price, use_min_price, coupon_title, start_time, end_time, status, coupon }: UserCoupon,
  isMember: boolean,
) => ({
  value: coupon_price,
  terms: formatCouponTerms(use_min_price),
  kind: kindLabels[coupon?.type ?? 1] ?? '商品券',
  title: coupon_title,
  dates: formatCouponDates(start_time, end_time),
  obstacle: status === 0 ? getCouponObstacle({ start_time, coupon }, isMember) : '',
  action: actionTexts[status],
  gold: status === 0 && coupon?.send_type === FOR_MEMBERS,
  inactive: status > 0,
})
