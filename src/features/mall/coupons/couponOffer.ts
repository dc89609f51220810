import type { CouponOffer } from '@/api/coupons'
import { formatCouponDates } from '@/domain/orders/formatCouponDates'
import { formatCouponTerms } from '@/domain/orders/formatCouponTerms'

/** By `type`. Others are only for certain products (商品券). */
const kindLabels = ['通用券', '品类券']
/** By `is_use`. Some servers send an empty text instead of 0, and `coerceReply` keeps it. */
const actionTexts = ['立即领取', '已领取', '已领完']

/** Props of `Coupon` for a coupon that can be claimed. */
export const toCouponOfferProps = ({ coupon_price, use_min_price, type, title, start_time, end_time, is_use }: CouponOffer) => ({
  value: coupon_price,
  terms: formatCouponTerms(use_min_price),
  kind: kindLabels[type] ?? '商品券',
  title,
  dates: formatCouponDates(start_time, end_time),
  action: actionTexts[is_use] ?? actionTexts[0],
  inactive: is_use > 0,
})
