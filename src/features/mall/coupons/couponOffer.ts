import type { CouponOffer } from '@/api/coupons'
import { formatCouponDates } from '@/domain/orders/formatCouponDates'
import { formatCouponTerms } from '@/domain/orders/formatCouponTerms'

/** By `type`. Others are only for certain products (商品券). */
const kindLabels = ['通用券', '品类券']
/** By `is_use`. */
const actionTexts = ['立即领取', '已领取', '已领完']

/** Props of `Coupon` for a coupon that can be claimed. */
export const toCouponOfferProps = ({
  coupon_price,
  use_min_price,
  type,
  title,
  start_time,
  end_time,
  is_use = 0,
}: CouponOffer) => ({
  value: coupon_price,
  terms: formatCouponTerms(use_min_price),
  kind: kindLabels[type] ?? '商品券',
  title,
  dates: formatCouponDates(start_time, end_time),
  action: actionTexts[is_use]!,
  inactive: is_use > 0,
})
