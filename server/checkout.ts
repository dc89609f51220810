/*
 * Turns a shopping cart into an order in two requests. `order/confirm` prices the user's choices
 * and stores them with the total under a random key. `v2/order/create` takes that key, prices the
 * stored choices again and places the order if the total and the address still match. The stored
 * previews are the state both routes share, so a confirmation has to come first. Prices are
 * calculated in cents and formatted as yuan for the response.
 */
import { randomUUID } from 'node:crypto'
import type { OrderConfirmResponse, OrderCoupon, PaymentStart, PreviewShop } from '@/api/orders'
import { createRoutes, refuse } from './routes'
import type { JsonObject } from './routes'
import type { World } from './world'
import { priceCheckout } from './world/checkout'
import type { Checkout, CheckoutChoices, CouponChoice, ShopCheckout } from './world/checkout'
import { couponKind } from './world/coupons'
import { toLineInfo } from './world/createPurchase'
import { formatYuan, formatYuanWithCents } from './world/goods'
import { labelAnswers, merchantForm } from './world/merchantForm'
import { isPaymentMethod, placeOrder } from './world/orders'
import type { Purchase } from './world/orders'
import { isPhone } from './world/people'
import { formatDay } from './world/time'
import { POINT_CENTS } from './world/wallet'
import { worldState } from './world/worldState'

export const routes = createRoutes()

interface Preview {
  /**
   * Checked when the order is created, so that nobody can use another user's key.
   */
  uid: number
  /**
   * The choices are kept instead of the priced checkout, because creating the order has to price
   * them again.
   */
  choices: CheckoutChoices
  /** The price that the user has seen, in cents. */
  pay: number
  /** The order that was created from it. */
  purchase?: Purchase
}

/** By key. */
const previews = worldState('previews', () => new Map<string, Preview>())

/**
 * Anything but an array counts as an empty list. Zeros and values that aren't numbers are dropped:
 * ['12', 'x', 0] becomes [12].
 */
const readIds = (value: unknown) => (Array.isArray(value) ? value : []).map(Number).filter(Boolean)

/**
 * `Object()` turns a missing `use_coupon` into an empty object, so `Object.entries` doesn't throw.
 * The coupon ids stay grouped by shop: { 5: ['31'] } becomes { 5: [31] }. A missing address
 * becomes 0.
 */
const readChoices = ({ cart_id, address_id, takes, use_coupon, use_integral }: JsonObject): CheckoutChoices => ({
  cart_id: readIds(cart_id),
  address_id: Number(address_id) || 0,
  pickupShopIds: readIds(takes),
  use_coupon: Object.fromEntries(
    Object.entries(Object(use_coupon) as JsonObject).map(([shop, ids]) => [shop, readIds(ids)]),
  ),
  use_integral: Boolean(use_integral),
})

const toCoupon = ({ userCoupon, coupon, checked, disabled }: CouponChoice): OrderCoupon => ({
  coupon_user_id: userCoupon.coupon_user_id,
  mer_id: coupon.mer_id,
  coupon_price: formatYuan(coupon.price),
  use_min_price: formatYuan(coupon.min_price),
  coupon_title: coupon.title,
  start_time: formatDay(coupon.start_time || userCoupon.taken_at),
  end_time: formatDay(coupon.end_time),
  coupon: { type: couponKind(coupon), send_type: coupon.send_type },
  checked,
  disabled,
})

/**
 * Amounts come in as cents. With 10000 due for goods, a coupon of 500 and postage of 800,
 * `pay_price` covers 10300 cents, or 9500 if a final payment follows.
 */
function toShop(
  world: World,
  { mer_id, lines, take, isPickup, coupons, goodsDueNow, coupon, postage, dueLater }: ShopCheckout,
  takesCoupons: boolean,
): PreviewShop {
  return {
    mer_id,
    mer_name: world.merchants.get(mer_id)!.mer_name,
    list: lines.map(line => ({
      ...toLineInfo(line),
      cart_id: line.line.cart_id,
      cart_num: line.line.cart_num,
      stock: line.sku.stock,
      undelivered: line.undelivered,
      allow_delivery: true,
      allow_take: line.allow_take,
    })),
    coupon: coupons.map(toCoupon),
    delivery_way: take ? ['express', 'take'] : ['express'],
    take,
    openReceipt: lines.some(({ product }) => product.is_tax_included === 1) ? 1 : 0,
    order: {
      isTake: isPickup ? 1 : 0,
      allow_delivery: true,
      allow_take: lines.every(({ allow_take }) => allow_take),
      enabledCoupon: takesCoupons,
      useCouponIds: coupons.filter(({ checked }) => checked).map(({ userCoupon }) => userCoupon.coupon_user_id),
      coupon_price: formatYuanWithCents(coupon),
      postage_price: formatYuanWithCents(postage),
      total_num: lines.reduce((sum, { line }) => sum + line.cart_num, 0),
      // After a deposit, the postage is part of the final payment.
      pay_price: formatYuanWithCents(goodsDueNow - coupon + (dueLater ? 0 : postage)),
    },
  }
}

function toPreview(world: World, key: string, checkout: Checkout): OrderConfirmResponse {
  const { order_type, order_model, status, shops, coupons, points, usesPoints } = checkout
  const takesCoupons = order_type !== 4 // 4: a group buy
  // `points` can be above 0 without being spent. `openIntegral` then still offers them, but they
  // mustn't add to the discount.
  const pointCents = usesPoints ? points * POINT_CENTS : 0
  return {
    key,
    status,
    order_type,
    order_model,
    // `order_model` 2: a service without delivery.
    allow_address: !order_model && shops.some(({ isPickup }) => !isPickup),
    order: shops.map(shop => toShop(world, shop, takesCoupons)),
    platformCoupon: coupons.map(toCoupon),
    enabledPlatformCoupon: takesCoupons,
    total_platform_coupon_price: formatYuanWithCents(checkout.platformCoupon),
    total_price: formatYuanWithCents(checkout.listTotal),
    order_price: formatYuanWithCents(checkout.pay),
    order_total_postage: formatYuanWithCents(checkout.postage),
    order_coupon_price: formatYuanWithCents(checkout.shopCoupon),
    order_svip_discount: formatYuanWithCents(checkout.memberDiscount),
    total_coupon: formatYuanWithCents(
      checkout.shopCoupon + checkout.platformCoupon + checkout.memberDiscount + pointCents,
    ),
    openIntegral: points > 0,
    useIntegral: usesPoints,
    order_total_integral: usesPoints ? points : 0,
    order_total_integral_price: formatYuanWithCents(pointCents),
    ...merchantForm(checkout),
  }
}

routes.post<OrderConfirmResponse>('order/confirm', ({ world, user, body }) => {
  const choices = readChoices(body)
  const checkout = priceCheckout(world, user.uid, choices)
  const key = randomUUID()
  // Each confirmation adds an entry under its own key, so a new preview doesn't replace an earlier
  // one.
  previews.of(world).set(key, { uid: user.uid, choices, pay: checkout.pay })
  return toPreview(world, key, checkout)
})

/** Who picks up the order. The app sends the phone number as Base64. */
function readContact(post: unknown) {
  // A missing contact is read like an empty one, so the user gets the refusal below instead of a
  // TypeError.
  const { real_name = '', phone: encodedPhone = '' } = Object(post) as Record<string, string>
  // Decoding doesn't throw on malformed Base64, so `isPhone` has to judge the result. For example,
  // 'MTM4' becomes '138'.
  const phone = Buffer.from(encodedPhone, 'base64').toString()
  return real_name && isPhone(phone) ? { real_name, phone } : refuse('请填写收货人姓名和电话')
}

/** Refuses the order if its price or address has changed since the preview. */
function placePreviewedOrder(world: World, { uid, choices, pay }: Preview, body: JsonObject) {
  const checkout = priceCheckout(world, uid, choices)
  // A lower price counts as a change too: 10300 cents in the preview and 9800 now means a new
  // confirmation. The address gets the same fallback to 0 as in `readChoices`, so a missing one
  // equals 0.
  const isUnchanged = checkout.pay === pay && (Number(body.address_id) || 0) === choices.address_id
  if (!isUnchanged) refuse('价格有变化，请重新确认订单')
  if (checkout.status === 'noAddress') refuse('请选择收货地址')
  if (checkout.status !== 'finish') refuse('收货地址不在配送区域')
  // One shop with pickup is enough to require a contact for the whole purchase.
  const hasPickup = checkout.shops.some(({ isPickup }) => isPickup)
  return placeOrder(world, uid, checkout, {
    mark: body.mark,
    extend: merchantForm(checkout) ? labelAnswers(body.extend) : {},
    receipts: body.receipt_data,
    contact: hasPickup ? readContact(body.post) : undefined,
  })
}

/** Idempotent: creates one order per preview. */
routes.post<PaymentStart>('v2/order/create', ({ world, user, body }) => {
  const preview = previews.of(world).get(String(body.key))
  // An unknown key and another user's key get the same answer.
  if (preview?.uid !== user.uid) refuse('订单信息已过期，请重新确认')
  // A repeated request skips pricing and checks, and returns the order it already has. If placing
  // the order is refused, `purchase` stays unset and the same key can be tried again.
  if (!preview.purchase) {
    preview.purchase = placePreviewedOrder(world, preview, body)
    if (isPaymentMethod(body.pay_type)) preview.purchase.paymentMethod = body.pay_type
  }
  // `paid_at` is read on each request, so a repeated one reports the payment once the purchase has
  // it.
  const { group_order_id, paid_at } = preview.purchase
  return { order_id: group_order_id, paid: paid_at ? 1 : 0, pay_type: String(body.pay_type) }
})
