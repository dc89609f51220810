import { expect, test } from 'vitest'
import type { OrderCoupon, PreviewShop } from '@/api/orders'
import { chosenCoupons, findOrderObstacle, toggleCoupon } from './coupons'

const coupon = (coupon_user_id: number, mer_id: number, type: number, checked = false) => ({ coupon_user_id, mer_id, checked, coupon: { type, send_type: 0 } }) as OrderCoupon

test('a preview says which coupons count; of the platform\'s own the last', () => {
  const shop = { mer_id: 7, coupon: [coupon(31, 7, 0, true), coupon(32, 7, 0), coupon(33, 7, 1, true)] } as PreviewShop
  expect(chosenCoupons({ order: [shop], platformCoupon: [coupon(41, 0, 10, true), coupon(42, 0, 10, true)] })).toEqual({ 0: [42], 7: [31, 33] })
  expect(chosenCoupons({ order: [shop], platformCoupon: [] })[0]).toEqual([])
})

test('a tap takes the place of a coupon of the same kind, or gives it back', () => {
  const own = [coupon(31, 7, 0, true), coupon(32, 7, 0), coupon(33, 7, 1, true)]
  expect(toggleCoupon(own, own[1]!)).toEqual([33, 32])
  expect(toggleCoupon(own, own[0]!)).toEqual([33])
  const platform = [coupon(41, 0, 10, true), coupon(42, 0, 11)]
  expect(toggleCoupon(platform, platform[1]!)).toEqual([42])
})

test.each<[string, object, boolean, string]>([
  ['what can be chosen', { disabled: false }, false, ''],
  ['a member\'s coupon without a membership', { coupon: { type: 10, send_type: 5 } }, false, '开通会员后可用'],
  ['a member\'s coupon of a member', { coupon: { type: 10, send_type: 5 } }, true, '适用商品未满3000元'],
  ['one that begins later', { start_time: '2126-07-01' }, false, '2126.07.01起可用'],
])('says why a coupon can\'t be chosen: %s', (_, fields, isMember, text) => {
  const known = { ...coupon(41, 0, 10), disabled: true, use_min_price: '3000', start_time: '2026-06-01' }
  expect(findOrderObstacle({ ...known, ...fields }, isMember)).toBe(text)
})
