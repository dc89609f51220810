/*
 * Turns a priced checkout into one stored purchase that holds an order for each shop. Ids come
 * from the shared counter in `storedOrders`, first for the purchase and then for its orders. The
 * purchase is built before the orders because each order keeps a reference to it. Discounts on the
 * whole checkout are split over the shops, and what remains for a shop is split again over its
 * lines. Amounts stay in cents until `toLineInfo` formats them as text in yuan.
 */
import type { LineInfo } from '@/api/orders'
import { formatAddress } from './addresses'
import type { PricedLine } from './cart'
import { distributeAmount } from './checkout'
import type { Checkout, ShopCheckout } from './checkout'
import { formatYuanWithCents } from './goods'
import { createOrderNumber } from './orders'
import type { OrderedLine, Orders, Purchase, ShopOrder } from './orders'
import { formatTime } from './time'
import { POINT_CENTS } from './wallet'

/** An unpaid order is cancelled after this time. */
const PAY_SECONDS = 30 * 60

/** The fields of a product that an order stores. */
export function toLineInfo({ product, sku, price, isMemberPrice }: PricedLine): LineInfo {
  const { product_type, activity, store_name } = product
  const { presale, groupBuy } = activity ?? {}
  // The presale and group buy keys exist only for such products, because spreading `undefined`
  // adds nothing. For a presale price of 1980000 cents with a deposit of 200000, `down_price` is
  // 19800.00 minus the rest, so 2000.00, and `final_price` is 17800.00. Without a deposit, the
  // down price is the full price and the final price is 0.00.
  return {
    product_type,
    product: { image: product.image, store_name },
    productAttr: {
      image: sku.image,
      sku: sku.values.join(' / '),
      price: formatYuanWithCents(price),
      show_svip_price: isMemberPrice,
    },
    ...(presale && {
      productPresell: {
        store_name,
        presell_type: presale.presell_type,
        delivery_type: presale.delivery_type,
        delivery_day: presale.delivery_day,
        final_start_time: formatTime(presale.final_start_time),
      },
      productPresellAttr: {
        image: sku.image,
        presell_price: formatYuanWithCents(price),
        down_price: formatYuanWithCents(sku.down_price ?? price),
        final_price: formatYuanWithCents(price - (sku.down_price ?? price)),
      },
    }),
    ...(groupBuy && {
      activeSku: { active_price: formatYuanWithCents(price), product_group_id: activity!.activity_id },
    }),
  }
}

/** Eight digits that the buyer shows at the pickup place. */
const toVerificationCode = (order_id: number) => String((order_id * 7919) % 1e8).padStart(8, '0')

export interface OrderNotes {
  /**
   * Keyed by `mer_id`. A shop without an entry gets an empty mark.
   */
  mark?: Record<string, string>
  extend?: Purchase['extend']
  receipts?: Purchase['receipts']
  /** Who picks up the order. */
  contact?: { real_name: string; phone: string }
}

/** Who receives the goods at the address or, if nothing is delivered, who picks them up. */
function toReceiver({ order_model, shops, address }: Checkout, contact: OrderNotes['contact']): Purchase['receiver'] {
  // One shop that delivers is enough to need the address, even if the buyer picks up the goods of
  // the others.
  const needsDelivery = !order_model && shops.some(({ isPickup }) => !isPickup)
  if (needsDelivery && address) {
    return { real_name: address.real_name, user_phone: address.phone, user_address: formatAddress(address) }
  }
  // The contact wins over the address here. With neither, name and phone are empty strings.
  const { real_name, phone } = contact ?? address ?? { real_name: '', phone: '' }
  return { real_name, user_phone: phone, user_address: '' }
}

/** `paid` is the price of all lines after discounts, in cents. */
function toOrderedLines({ lines }: ShopCheckout, order_id: number, paid: number): OrderedLine[] {
  // Weights are the line totals, so a line with three pieces counts three times its price.
  const shares = distributeAmount(
    paid,
    lines.map(({ line, price }) => price * line.cart_num),
  )
  // Line ids derive from the order id: the third line of order 100205 gets 10020502. They stay
  // distinct between orders as long as an order has at most 100 lines.
  return lines.map((priced, index) => ({
    order_product_id: order_id * 100 + index,
    product_id: priced.product.product_id,
    unique: priced.sku.unique,
    count: priced.line.cart_num,
    paid: shares[index]!,
    info: toLineInfo(priced),
    reviewed: false,
  }))
}

/** Creates a purchase, with an order for each shop. Changes neither stock nor balances. */
export function createPurchase(
  storedOrders: Orders,
  uid: number,
  checkout: Checkout,
  created_at: number,
  { mark = {}, extend = {}, receipts = {}, contact }: OrderNotes = {},
): Purchase {
  const { shops, platformCoupon, order_type, order_model, pay } = checkout
  const group_order_id = ++storedOrders.lastId
  // Requires at least one shop with at least one line. This line decides the activity and team of
  // the whole purchase.
  const firstLine = shops[0]!.lines[0]!
  const coupons = [...shops.flatMap(shop => shop.coupons), ...checkout.coupons].filter(({ checked }) => checked)
  // Lines without a bundle add nothing. Lines of the same bundle repeat it, so `bundleIds` removes
  // the duplicates.
  const bundles = shops.flatMap(({ lines }) => lines.flatMap(({ bundle }) => bundle ?? []))
  const purchase: Purchase = {
    group_order_id,
    group_order_sn: createOrderNumber('WX', created_at, group_order_id),
    uid,
    order_type,
    order_model,
    activity_id: firstLine.product.activity?.activity_id ?? 0,
    created_at,
    cancel_at: created_at + PAY_SECONDS,
    pay,
    points: checkout.usesPoints ? checkout.points : 0,
    userCouponIds: coupons.map(({ userCoupon }) => userCoupon.coupon_user_id),
    givenCoupons: [],
    receiver: toReceiver(checkout, contact),
    extend,
    receipts,
    ...(firstLine.line.team_id !== undefined && { teamId: firstLine.line.team_id }),
    bundleIds: [...new Set(bundles.filter(({ is_limit }) => is_limit).map(({ discount_id }) => discount_id))],
    orders: [],
  }

  // What each shop's goods cost now, after the shop's own coupon. It serves as the weight for both
  // splits below.
  const discountedPrices = shops.map(shop => shop.goodsDueNow - shop.coupon)
  const platformShares = distributeAmount(platformCoupon, discountedPrices)
  // `purchase.points` counts points, but these shares, and the `points` of each order, are cents.
  const pointShares = distributeAmount(purchase.points * POINT_CENTS, discountedPrices)
  purchase.orders = shops.map((shop, index): ShopOrder => {
    const order_id = ++storedOrders.lastId
    // With 10000 cents due, a shop coupon of 500, a platform share of 300 and a point share of
    // 200, 9000 remain. Postage isn't part of it, so it doesn't reach the lines' `paid`.
    const paid = discountedPrices[index]! - platformShares[index]! - pointShares[index]!
    const presale = shop.lines[0]!.product.activity?.presale
    return {
      order_id,
      order_sn: createOrderNumber('WX', created_at, order_id),
      mer_id: shop.mer_id,
      purchase,
      lines: toOrderedLines(shop, order_id, paid),
      state: 0, // to pay
      stateChangedAt: created_at,
      goods: shop.lines.reduce((sum, { line, price }) => sum + price * line.cart_num, 0),
      postage: shop.postage,
      coupon: shop.coupon + platformShares[index]!,
      points: pointShares[index]!,
      pay: paid + (shop.dueLater ? 0 : shop.postage), // `dueLater` includes the postage
      refunded: 0,
      mark: mark[shop.mer_id] ?? '',
      ...(shop.isPickup && { take: { ...shop.take!, verify_code: toVerificationCode(order_id) } }),
      ...(shop.dueLater &&
        presale && {
          finalPayment: { cents: shop.dueLater, from: presale.final_start_time, until: presale.final_end_time },
        }),
    }
  })
  // Newest first. The purchase is stored only once its orders are complete.
  storedOrders.purchases.unshift(purchase)
  return purchase
}
