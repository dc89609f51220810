import type { OrderConfirmResponse, OrderCoupon } from '@/api/orders'
import { findObstacle } from '../coupons/held'

export type CouponChoice = Record<string, number[]>

/** Coupons that the preview includes, by shop. Only the last one of the platform's counts. */
export function chosenCoupons({ order, platformCoupon }: Pick<OrderConfirmResponse, 'order' | 'platformCoupon'>): CouponChoice {
  const chosen: CouponChoice = { 0: [] }
  for (const { mer_id, coupon } of order) chosen[mer_id] = coupon.filter(({ checked }) => checked).map(({ coupon_user_id }) => coupon_user_id)
  for (const { checked, mer_id, coupon_user_id } of platformCoupon) if (checked) chosen[mer_id] = [coupon_user_id]
  return chosen
}

/** Selects or deselects a coupon. Each kind can only be used once: one for the shop, one for single products. */
export function toggleCoupon(coupons: readonly OrderCoupon[], tapped: OrderCoupon) {
  const others = coupons.filter(({ checked, coupon }) => checked && coupon.type !== tapped.coupon.type && tapped.mer_id)
  return [...others, ...tapped.checked ? [] : [tapped]].map(({ coupon_user_id }) => coupon_user_id)
}

/** Why a coupon can't be used for this order. */
export const findOrderObstacle = (coupon: OrderCoupon, isMember: boolean) =>
  coupon.disabled ? findObstacle(coupon, isMember) || `适用商品未满${coupon.use_min_price}元` : ''

/** 店铺券 and 商品券. Other kinds have no label. */
export const couponKinds = ['店铺券', '商品券']
