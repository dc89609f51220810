import type { OrderConfirmResponse, OrderCoupon } from '@/api/orders'
import { getCouponObstacle } from '../coupons/userCoupon'

/** Assisted sales (3) and group buys (4) accept no coupons, neither the shop's nor the platform's. */
export const acceptsCoupons = ({ order_type }: Pick<OrderConfirmResponse, 'order_type'>) =>
  order_type !== 3 && order_type !== 4

/** Ids of the selected coupons by the shop's id; 0 is the platform. */
export type CouponChoice = Record<string, number[]>

/**
 * The selected coupons in the server's preview of the order. An order can use one of the platform's coupons, so only
 * the last one counts.
 */
export function getSelectedCoupons({
  order,
  platformCoupon,
}: Pick<OrderConfirmResponse, 'order' | 'platformCoupon'>): CouponChoice {
  const selected: CouponChoice = { 0: [] }
  for (const { mer_id, coupon } of order)
    selected[mer_id] = coupon.filter(({ checked }) => checked).map(({ coupon_user_id }) => coupon_user_id)
  for (const { checked, coupon_user_id } of platformCoupon) if (checked) selected[0] = [coupon_user_id]
  return selected
}

/**
 * Selects or deselects a coupon, and returns the ids of all selected ones. A shop's order can use one coupon of each
 * kind. Of the platform's coupons, it can use only one: they are `single`.
 */
export function toggleCoupon(coupons: readonly OrderCoupon[], tapped: OrderCoupon, single: boolean) {
  const others = single ? [] : coupons.filter(({ checked, coupon }) => checked && coupon.type !== tapped.coupon.type)
  const selected = tapped.checked ? others : [...others, tapped]
  return selected.map(({ coupon_user_id }) => coupon_user_id)
}

/** Reason why a coupon can't be used for this order; empty when it can. */
export const getOrderCouponObstacle = (coupon: OrderCoupon, isMember: boolean) =>
  coupon.disabled ? getCouponObstacle(coupon, isMember) || `适用商品未满${coupon.use_min_price}元` : ''

/** By `coupon.type`. Other kinds have no label. */
export const couponKindLabels = ['店铺券', '商品券']
