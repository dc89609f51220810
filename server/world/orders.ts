import type { World } from '.'
import type { InvoiceDetails } from '@/api/invoices'
import type { LineInfo, OrderState, PickupPlace } from '@/api/orders'
import type { PaymentMethodName } from '@/domain/money/paymentMethods'
import { refuse } from '../routes'
import { removeCartLines } from './cart'
import type { Checkout } from './checkout'
import { couponsOf, takeBackCoupons, hasCoupon, takeCoupon } from './coupons'
import type { Coupon } from './coupons'
import { createPurchase } from './createPurchase'
import type { OrderNotes } from './createPurchase'
import { goodsOf, productOf, returnStock, takeStock } from './goods'
import type { Team } from './goods'
import { reduceCommission, recordCommission } from './promotion'
import { addGrowthValue } from './rewards'
import { seedOrders } from './seed/orders'
import { formatTime } from './time'
import { addLedgerEntry, POINT_CENTS, walletOf } from './wallet'
import { worldState } from './worldState'

// Values of `ShopOrder.state`
export const TO_SHIP = 1
export const SHIPPED = 2
export const TO_REVIEW = 3
export const COMPLETED = 4
export const CLOSED = 5

/** A parcel counts as received after this time. */
export const RECEIVE_SECONDS = 10 * 86400

export type PaymentMethod = PaymentMethodName
export const paymentMethodNames: Record<PaymentMethod, string> = {
  wechat: '微信支付',
  alipay: '支付宝支付',
  balance: '余额支付',
}
export const isPaymentMethod = (value: unknown): value is PaymentMethod =>
  Object.hasOwn(paymentMethodNames, String(value))
export const readPaymentMethod = (value: unknown) => (isPaymentMethod(value) ? value : refuse('请选择支付方式'))

export interface OrderedLine {
  order_product_id: number
  product_id: number
  unique: string
  count: number
  /** Paid for all pieces after discounts, in cents. */
  paid: number
  /** The product as it was when it was ordered. */
  info: LineInfo
  reviewed: boolean
}

export interface Parcel {
  carrier: string
  number: string
  /** Includes future events, oldest first. */
  events: { text: string; at: number }[]
}

/** One shop's part of a checkout. Amounts are in cents. */
export interface ShopOrder {
  order_id: number
  order_sn: string
  mer_id: number
  purchase: Purchase
  lines: OrderedLine[]
  /** 0: to pay, 1: to ship, 2: shipped, 3: to review, 4: completed, 5: closed. */
  state: OrderState
  /** Time of the last status change. */
  stateChangedAt: number
  /** Price of all lines, before discounts. */
  goods: number
  postage: number
  coupon: number
  /** Amount paid with points. */
  points: number
  /** Includes the final payment once it is paid. */
  pay: number
  /** Refunded amount. */
  refunded: number
  mark: string
  take?: PickupPlace & { verify_code: string }
  parcel?: Parcel
  /** The final payment (尾款) of a presale with a deposit. */
  finalPayment?: { cents: number; from: number; until: number; paid_at?: number; paymentMethod?: PaymentMethod }
  isHidden?: true
}

/** All orders of one checkout, which are paid together. `pay` is in cents. */
export interface Purchase {
  group_order_id: number
  group_order_sn: string
  uid: number
  /** 0: ordinary, 1: flash sale, 2: presale, 3: assist, 4: group buy. */
  order_type: number
  /** 2: a remote service without delivery. */
  order_model: number
  activity_id: number
  created_at: number
  cancel_at: number
  cancelled?: true
  paid_at?: number
  /** Payment method, or the last one tried. */
  paymentMethod?: PaymentMethod
  pay: number
  /** Number of points that pay for a part. */
  points: number
  /** `coupon_user_id` of the used coupons. */
  userCouponIds: number[]
  givenCoupons: Coupon[]
  receiver: { real_name: string; user_phone: string; user_address: string }
  extend: Record<string, string | string[]>
  receipts: Record<string, InvoiceDetails>
  teamId?: number
  bundleIds: number[]
  orders: ShopOrder[]
}

export interface Orders {
  lastId: number
  purchases: Purchase[]
}

const orders = worldState('orders', (world): Orders => seedOrders(world))

export const nextOrderId = (world: World) => ++orders.of(world).lastId

/** Newest first. Applies expired deadlines first. */
export function purchasesOf(world: World, uid: number) {
  applyDeadlines(world)
  return orders.of(world).purchases.filter(purchase => purchase.uid === uid)
}

/** Whether the purchase waits for its payment. */
export const isUnpaid = ({ paid_at, cancelled }: Purchase) => !paid_at && !cancelled

/** Paid and cancelled ones, except those that the user has deleted. */
export const ordersOf = (world: World, uid: number) =>
  purchasesOf(world, uid)
    .filter(purchase => !isUnpaid(purchase))
    .flatMap(purchase => purchase.orders)
    .filter(({ isHidden }) => !isHidden)

export const findPurchase = (world: World, uid: number, id: unknown) =>
  purchasesOf(world, uid).find(({ group_order_id }) => group_order_id === Number(id)) ?? refuse('订单不存在')

export const findOrder = (world: World, uid: number, id: unknown) =>
  ordersOf(world, uid).find(({ order_id }) => order_id === Number(id)) ?? refuse('订单不存在')

/** Such as WX202606180941260318. */
export const createOrderNumber = (prefix: string, at: number, id: number) =>
  `${prefix}${formatTime(at).replace(/\D/g, '')}${String(id).padStart(4, '0').slice(-4)}`

const toStockItems = ({ lines }: Pick<ShopOrder, 'lines'>) =>
  lines.map(({ product_id, unique, count }) => ({ product_id, unique, count }))

/**
 * Creates a purchase, and takes stock, coupons, points and cart lines. If anything is missing, refuses and changes
 * nothing.
 */
export function placeOrder(world: World, uid: number, checkout: Checkout, notes: OrderNotes) {
  const lines = checkout.shops.flatMap(shop => shop.lines)
  takeStock(
    world,
    lines.map(({ product: { product_id }, sku: { unique }, line }) => ({ product_id, unique, count: line.cart_num })),
  )
  for (const bundle of new Set(lines.map(line => line.bundle))) if (bundle?.is_limit) bundle.limit_num -= 1
  const purchase = createPurchase(orders.of(world), uid, checkout, world.now(), notes)
  for (const userCoupon of couponsOf(world).userCoupons)
    if (purchase.userCouponIds.includes(userCoupon.coupon_user_id)) userCoupon.used = true
  addLedgerEntry(world, uid, 'points', -purchase.points, '购买商品抵扣积分')
  removeCartLines(
    world,
    uid,
    lines.map(({ line }) => line.cart_id),
  )
  return purchase
}

export function cancelPurchase(world: World, purchase: Purchase) {
  if (purchase.cancelled) return
  purchase.cancelled = true
  for (const order of purchase.orders) {
    order.state = CLOSED
    returnStock(world, toStockItems(order))
  }
  for (const bundle of goodsOf(world).bundles)
    if (purchase.bundleIds.includes(bundle.discount_id)) bundle.limit_num += 1
  for (const userCoupon of couponsOf(world).userCoupons)
    if (purchase.userCouponIds.includes(userCoupon.coupon_user_id)) userCoupon.used = false
  addLedgerEntry(world, purchase.uid, 'points', purchase.points, '订单取消退回积分')
}

/** Marks a purchase as paid. */
export function markPaid(world: World, purchase: Purchase, paymentMethod: PaymentMethod) {
  applyDeadlines(world)
  if (purchase.cancelled) refuse('订单已关闭，请重新下单')
  if (purchase.paid_at) refuse('订单已支付')
  const now = world.now()
  Object.assign(purchase, { paid_at: now, paymentMethod })
  for (const order of purchase.orders) {
    // Pickup orders and remote services have nothing to ship.
    setOrderState(order, order.take || purchase.order_model ? SHIPPED : TO_SHIP, now)
  }
  addLedgerEntry(world, purchase.uid, 'points', getEarnedPoints(purchase), '购买商品赠送积分')
  addGrowthValue(world, purchase.uid, 'member_pay_num')
  purchase.givenCoupons = giveCoupons(world, purchase)
  joinTeam(world, purchase)
  recordCommission(world, purchase)
}

/**
 * One point per 100 yuan that weren't refunded. The final payment of a presale earns no points, and is refunded first.
 */
export function getEarnedPoints({ orders }: Purchase) {
  let cents = 0
  for (const { state, pay, refunded, finalPayment } of orders) {
    if (state === CLOSED) continue
    const finalPaymentCents = finalPayment?.paid_at ? finalPayment.cents : 0
    const refundedDeposit = Math.max(0, refunded - finalPaymentCents)
    cents += pay - finalPaymentCents - refundedDeposit
  }
  return Math.floor(cents / 10_000)
}

/**
 * Runs `refund`, then takes back the points that the buyer earned with the refunded goods, as far as they weren't
 * spent.
 */
function adjustEarnedPoints(world: World, purchase: Purchase, refund: () => void) {
  const earnedBefore = getEarnedPoints(purchase)
  refund()
  const lostPoints = earnedBefore - getEarnedPoints(purchase)
  const { points } = walletOf(world, purchase.uid)
  addLedgerEntry(world, purchase.uid, 'points', -Math.min(lostPoints, points), '订单退款扣回赠送积分')
}

/**
 * Buyers of ordinary goods for 5000 yuan or more get all coupons that they don't have yet, except those for members
 * (`send_type` 5).
 */
function giveCoupons(world: World, { uid, pay, order_type }: Purchase) {
  if (pay < 500_000 || order_type) return []
  const givenCoupons = couponsOf(world).offers.filter(
    ({ coupon_id, left, send_type, end_time }) =>
      left > 0 && !send_type && end_time > world.now() && !hasCoupon(world, uid, coupon_id),
  )
  for (const { coupon_id } of givenCoupons) takeCoupon(world, uid, coupon_id)
  return givenCoupons
}

export const teamOf = (world: World, { teamId, orders: [order] }: Purchase): Team | undefined =>
  productOf(world, order!.lines[0]!.product_id)?.activity?.groupBuy?.teams.find(({ team_id }) => team_id === teamId)

/** Adds the buyer of a group buy to the chosen team. If it is full or has expired, the buyer starts a new one. */
function joinTeam(world: World, purchase: Purchase) {
  const groupBuy = productOf(world, purchase.orders[0]!.lines[0]!.product_id)?.activity?.groupBuy
  if (purchase.teamId === undefined || !groupBuy) return
  const team = teamOf(world, purchase)
  if (team && team.uids.length < groupBuy.people && team.stop_time > world.now()) {
    team.uids.push(purchase.uid)
    return
  }
  purchase.teamId = purchase.group_order_id * 100
  groupBuy.teams.push({
    team_id: purchase.teamId,
    uids: [purchase.uid],
    stop_time: world.now() + groupBuy.hours * 3600,
  })
}

/** How many buyers a team still needs before its orders are shipped. */
export function countMissingBuyers(world: World, purchase: Purchase) {
  const people = productOf(world, purchase.orders[0]!.lines[0]!.product_id)?.activity?.groupBuy?.people ?? 0
  const team = teamOf(world, purchase)
  return team ? Math.max(0, people - team.uids.length) : 0
}

/** Refunds by the original payment method, up to the paid amount. For a presale, refunds the last payment first. */
export function refundPayment(world: World, order: ShopOrder, requestedCents: number) {
  const { purchase, finalPayment, refunded } = order
  const refundableCents = order.pay - refunded
  const cents = Math.min(requestedCents, refundableCents)
  adjustEarnedPoints(world, purchase, () => {
    order.refunded += cents
  })
  const fromFinalPayment = finalPayment?.paid_at ? Math.min(cents, Math.max(0, finalPayment.cents - refunded)) : 0
  const fromFirstPayment = cents - fromFinalPayment
  // Refunds to the wallet. For other payment methods, the provider would refund the amount.
  const walletCents =
    (finalPayment?.paymentMethod === 'balance' ? fromFinalPayment : 0) +
    (purchase.paymentMethod === 'balance' ? fromFirstPayment : 0)
  addLedgerEntry(world, purchase.uid, 'money', walletCents, '商品退款')
  const keptShare = refundableCents && (refundableCents - cents) / refundableCents
  reduceCommission(world, order, keptShare)
}

/**
 * Closes an order when all of it is refunded. Returns the points that paid for it, and takes back unused coupons that
 * came with it. Only whole points are returned: a fraction waits until the purchase's other orders are closed, too.
 */
export function closeOrder(world: World, order: ShopOrder) {
  const { purchase } = order
  const { uid, orders } = purchase
  const getReturnedPoints = () =>
    Math.floor(orders.reduce((sum, { state, points }) => sum + (state === CLOSED ? points : 0), 0) / POINT_CENTS)
  const alreadyReturned = getReturnedPoints()
  adjustEarnedPoints(world, purchase, () => {
    setOrderState(order, CLOSED, world.now())
    addLedgerEntry(world, uid, 'points', getReturnedPoints() - alreadyReturned, '订单退款退回积分')
  })
  if (orders.every(({ state }) => state === CLOSED)) takeBackCoupons(world, uid, purchase.givenCoupons.splice(0))
}

export function setOrderState(order: ShopOrder, newState: OrderState, at: number) {
  order.state = newState
  order.stateChangedAt = at
}

/**
 * Applies everything that happens automatically over time: cancels unpaid orders, marks parcels as received, closes
 * presales without their final payment, and refunds group buys whose team stayed incomplete. Called before orders are
 * read.
 */
export function applyDeadlines(world: World) {
  const now = world.now()
  for (const purchase of orders.of(world).purchases) {
    if (!purchase.paid_at) {
      if (purchase.cancel_at <= now) cancelPurchase(world, purchase)
      continue
    }
    for (const order of purchase.orders) {
      const { finalPayment } = order
      if (order.state === SHIPPED && order.stateChangedAt + RECEIVE_SECONDS <= now) setOrderState(order, TO_REVIEW, now)
      if (order.state === TO_SHIP && finalPayment && !finalPayment.paid_at && finalPayment.until <= now) {
        setOrderState(order, CLOSED, now)
        returnStock(world, toStockItems(order))
      }
      if (order.state === TO_SHIP && countMissingBuyers(world, purchase) && teamOf(world, purchase)!.stop_time <= now) {
        closeOrder(world, order)
        returnStock(world, toStockItems(order))
        refundPayment(world, order, order.pay)
      }
    }
  }
}

/** The paid orders of all users, for the simulation. */
export const paidOrders = (world: World) =>
  orders
    .of(world)
    .purchases.filter(({ paid_at }) => paid_at)
    .flatMap(purchase => purchase.orders)

/** Marks the final payment of a presale as paid. */
export function markFinalPaymentPaid(world: World, order: ShopOrder, paymentMethod: PaymentMethod) {
  applyDeadlines(world)
  const { finalPayment } = order
  if (!finalPayment || order.state !== TO_SHIP) refuse('订单已关闭')
  if (finalPayment.paid_at) refuse('尾款已支付')
  if (finalPayment.from > world.now()) refuse('还没到支付尾款的时间')
  Object.assign(finalPayment, { paid_at: world.now(), paymentMethod })
  order.pay += finalPayment.cents
  order.lines[0]!.paid += finalPayment.cents - order.postage // the final payment includes the freight
}

/** Takes the amount from the user's balance, and runs `onPaid`. If this fails, returns the amount. */
export function payFromWallet(world: World, uid: number, cents: number, onPaid: () => void, title = '购买商品') {
  const undo = addLedgerEntry(world, uid, 'money', -cents, title)
  try {
    onPaid()
  } catch (error) {
    undo()
    throw error
  }
}
