import { toCents } from '@/domain/money/amount'

/** The lowest total that a coupon needs: 满5000元可用, or 无门槛. */
export const formatCouponTerms = (minPrice: number | string) =>
  hasMinPrice(minPrice) ? `满${minPrice}元可用` : '无门槛'

/** Some servers send an empty text for 0. */
export const hasMinPrice = (minPrice: number | string) => toCents(minPrice || 0) !== 0
