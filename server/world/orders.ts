import type { LineInfo, OrderState, TakePlace } from '@/api/orders'
import type { Invoice } from '@/api/invoices'
import type { WayName } from '@/domain/money/payWays'
import type { World } from '.'
import { refuse } from '../routes'
import { addressLine } from './addresses'
import { removeCartLines } from './cart'
import type { PricedLine } from './cart'
import { shareOut } from './checkout'
import type { Checkout } from './checkout'
import { couponsOf, dropCoupons, hasCoupon, takeCoupon } from './coupons'
import type { Coupon } from './coupons'
import { goodsOf, productOf, returnStock, takeStock, yuan } from './goods'
import type { Team } from './goods'
import { reduceSale, recordSale } from './promotion'
import { addGrowth } from './rewards'
import { seedOrders } from './seed/orders'
import { state } from './state'
import { timeText } from './time'
import { addLedgerEntry, POINT_CENTS, walletOf } from './wallet'

/** Seconds until an unpaid order is cancelled, and until a parcel counts as received. */
const PAY_SECONDS = 30 * 60
export const RECEIVE_SECONDS = 10 * 86400

export type PayWay = WayName
export const wayNames: Record<PayWay, string> = { wechat: '微信支付', alipay: '支付宝支付', balance: '余额支付' }
export const isWay = (way: unknown): way is PayWay => Object.hasOwn(wayNames, String(way))
export const readWay = (way: unknown) => isWay(way) ? way : refuse('请选择支付方式')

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
  events: { text: string, at: number }[]
}

/** One shop's part of a checkout. Amounts are in cents. */
export interface ShopOrder {
  order_id: number
  order_sn: string
  mer_id: number
  purchase: Purchase
  lines: OrderedLine[]
  state: OrderState
  /** Time of the last status change. */
  since: number
  goods: number
  postage: number
  coupon: number
  /** Amount paid with points. */
  points: number
  pay: number
  /** Refunded amount. */
  returned: number
  mark: string
  take?: TakePlace & { verify_code: string }
  parcel?: Parcel
  /** Balance payment of a presale. */
  balance?: { cents: number, from: number, until: number, paid_at?: number, way?: PayWay }
  isHidden?: true
}

/** All orders of one checkout, which are paid together. */
export interface Purchase {
  group_order_id: number
  group_order_sn: string
  uid: number
  order_type: number
  order_model: number
  activity_id: number
  created_at: number
  cancel_at: number
  cancelled?: true
  paid_at?: number
  /** Payment method, or the last one tried. */
  way?: PayWay
  pay: number
  points: number
  /** `coupon_user_id` of the used coupons. */
  coupons: number[]
  given: Coupon[]
  receiver: { real_name: string, user_phone: string, user_address: string }
  extend: Record<string, string | string[]>
  receipts: Record<string, Invoice>
  team?: number
  bundles: number[]
  orders: ShopOrder[]
}

export interface Orders {
  lastId: number
  purchases: Purchase[]
}

const orders = state('orders', (world): Orders => seedOrders(world))

export const nextOrderId = (world: World) => ++orders.of(world).lastId

/** Newest first. Applies expired deadlines first. */
export function purchasesOf(world: World, uid: number) {
  applyDeadlines(world)
  return orders.of(world).purchases.filter(purchase => purchase.uid === uid)
}

/** Whether the checkout waits for its payment. */
export const isOpen = ({ paid_at, cancelled }: Purchase) => !paid_at && !cancelled

export const ordersOf = (world: World, uid: number) =>
  purchasesOf(world, uid).filter(purchase => !isOpen(purchase)).flatMap(purchase => purchase.orders).filter(({ isHidden }) => !isHidden)

export const findPurchase = (world: World, uid: number, id: unknown) =>
  purchasesOf(world, uid).find(({ group_order_id }) => group_order_id === Number(id)) ?? refuse('订单不存在')

export const findOrder = (world: World, uid: number, id: unknown) =>
  ordersOf(world, uid).find(({ order_id }) => order_id === Number(id)) ?? refuse('订单不存在')

/** Such as WX202606180941260318. */
export const serialNumber = (prefix: string, at: number, id: number) =>
  `${prefix}${timeText(at).replace(/\D/g, '')}${String(id).padStart(4, '0').slice(-4)}`

const toStockItems = ({ lines }: Pick<ShopOrder, 'lines'>) => lines.map(({ product_id, unique, count }) => ({ product_id, unique, count }))

/** The fields of a product that an order stores. */
export function lineInfo({ product, sku, price, isMemberPrice }: PricedLine): LineInfo {
  const { product_type, activity, store_name } = product
  const { presale, groupBuy } = activity ?? {}
  return {
    product_type,
    product: { image: product.image, store_name },
    productAttr: { image: sku.image, sku: sku.values.join(' / '), price: yuan(price), show_svip_price: isMemberPrice },
    ...presale && {
      productPresell: {
        store_name,
        presell_type: presale.presell_type,
        delivery_type: presale.delivery_type,
        delivery_day: presale.delivery_day,
        final_start_time: timeText(presale.final_start_time),
      },
      productPresellAttr: { image: sku.image, presell_price: yuan(price), down_price: yuan(sku.down_price ?? price), final_price: yuan(price - (sku.down_price ?? price)) },
    },
    ...groupBuy && { activeSku: { active_price: yuan(price), product_group_id: activity!.activity_id } },
  }
}

interface OrderNotes {
  mark?: Record<string, string>
  extend?: Purchase['extend']
  receipts?: Purchase['receipts']
  /** Who picks up the order. */
  contact?: { real_name: string, phone: string }
}

/** Creates an order. Changes neither stock nor balances. */
export function createOrder(all: Orders, uid: number, checkout: Checkout, created_at: number, { mark = {}, extend = {}, receipts = {}, contact }: OrderNotes = {}): Purchase {
  const { shops, address, platformCoupon, points, usesPoints, order_type, order_model, pay } = checkout
  const group_order_id = ++all.lastId
  const first = shops[0]!.lines[0]!
  const isSent = !order_model && shops.some(({ isTake }) => !isTake)
  const receiver = isSent ? address : contact ?? address
  const purchase: Purchase = {
    group_order_id,
    group_order_sn: serialNumber('WX', created_at, group_order_id),
    uid,
    order_type,
    order_model,
    activity_id: first.product.activity?.activity_id ?? 0,
    created_at,
    cancel_at: created_at + PAY_SECONDS,
    pay,
    points: usesPoints ? points : 0,
    coupons: [...shops.flatMap(shop => shop.coupons), ...checkout.coupons].filter(({ checked }) => checked).map(({ held }) => held.coupon_user_id),
    given: [],
    receiver: {
      real_name: receiver?.real_name ?? '',
      user_phone: receiver?.phone ?? '',
      user_address: address && isSent ? addressLine(address) : '',
    },
    extend,
    receipts,
    ...first.line.team_id !== undefined && { team: first.line.team_id },
    bundles: [...new Set(shops.flatMap(({ lines }) => lines.flatMap(({ bundle }) => bundle?.is_limit ? bundle.discount_id : [])))],
    orders: [],
  }
  const goods = shops.map(shop => shop.goods - shop.coupon)
  const platformShares = shareOut(platformCoupon, goods)
  const pointShares = shareOut(purchase.points * POINT_CENTS, goods)
  purchase.orders = shops.map((shop, index): ShopOrder => {
    const order_id = ++all.lastId
    const paid = goods[index]! - platformShares[index]! - pointShares[index]!
    const linePrices = shop.lines.map(({ line, price }) => price * line.cart_num)
    const presale = shop.lines[0]!.product.activity?.presale
    // For a presale with a deposit, refunds are calculated from the deposit.
    const shares = shareOut(paid, linePrices)
    return {
      order_id,
      order_sn: serialNumber('WX', created_at, order_id),
      mer_id: shop.mer_id,
      purchase,
      lines: shop.lines.map((priced, lineIndex) => ({
        order_product_id: order_id * 100 + lineIndex,
        product_id: priced.product.product_id,
        unique: priced.sku.unique,
        count: priced.line.cart_num,
        paid: shares[lineIndex]!,
        info: lineInfo(priced),
        reviewed: false,
      })),
      state: 0,
      since: created_at,
      goods: linePrices.reduce((sum, price) => sum + price, 0),
      postage: shop.postage,
      coupon: shop.coupon + platformShares[index]!,
      points: pointShares[index]!,
      pay: paid + (shop.later ? 0 : shop.postage),
      returned: 0,
      mark: mark[shop.mer_id] ?? '',
      ...shop.isTake && { take: { ...shop.take!, verify_code: String(order_id * 7919 % 1e8).padStart(8, '0') } },
      ...shop.later && presale && { balance: { cents: shop.later, from: presale.final_start_time, until: presale.final_end_time } },
    }
  })
  all.purchases.unshift(purchase)
  return purchase
}

/** Creates an order, and takes stock, coupons, points and cart lines. If anything is missing, refuses and changes nothing. */
export function placeOrder(world: World, uid: number, checkout: Checkout, notes: OrderNotes) {
  const lines = checkout.shops.flatMap(shop => shop.lines)
  takeStock(world, lines.map(({ product: { product_id }, sku: { unique }, line }) => ({ product_id, unique, count: line.cart_num })))
  for (const bundle of new Set(lines.map(line => line.bundle))) if (bundle?.is_limit) bundle.limit_num -= 1
  const purchase = createOrder(orders.of(world), uid, checkout, world.now(), notes)
  for (const one of couponsOf(world).held) if (purchase.coupons.includes(one.coupon_user_id)) one.used = true
  addLedgerEntry(world, uid, 'points', -purchase.points, '购买商品抵扣积分')
  removeCartLines(world, uid, lines.map(({ line }) => line.cart_id))
  return purchase
}

export function cancelPurchase(world: World, purchase: Purchase) {
  if (purchase.cancelled) return
  purchase.cancelled = true
  for (const order of purchase.orders) {
    order.state = 5
    returnStock(world, toStockItems(order))
  }
  for (const bundle of goodsOf(world).bundles) if (purchase.bundles.includes(bundle.discount_id)) bundle.limit_num += 1
  for (const one of couponsOf(world).held) if (purchase.coupons.includes(one.coupon_user_id)) one.used = false
  addLedgerEntry(world, purchase.uid, 'points', purchase.points, '订单取消退回积分')
}

/** Marks an order as paid. */
export function markPaid(world: World, purchase: Purchase, way: PayWay) {
  applyDeadlines(world)
  if (purchase.cancelled) refuse('订单已关闭，请重新下单')
  if (purchase.paid_at) refuse('订单已支付')
  const now = world.now()
  Object.assign(purchase, { paid_at: now, way })
  for (const order of purchase.orders) {
    // Pickup orders and remote services aren't shipped.
    setOrderState(order, order.take || purchase.order_model ? 2 : 1, now)
  }
  addLedgerEntry(world, purchase.uid, 'points', pointsFor(purchase), '购买商品赠送积分')
  addGrowth(world, purchase.uid, 'member_pay_num')
  purchase.given = giftsFor(world, purchase)
  joinTeam(world, purchase)
  recordSale(world, purchase)
}

/** One point per 100 yuan that weren't refunded. The balance of a presale earns no points, and is refunded first. */
export const pointsFor = ({ orders }: Purchase) => Math.floor(orders.reduce((sum, { state, pay, returned, balance }) => {
  const later = balance?.paid_at ? balance.cents : 0
  return sum + (state === 5 ? 0 : pay - later - Math.max(0, returned - later))
}, 0) / 10_000)

/** Takes back the points that the buyer earned with the refunded goods, as far as they weren't spent. */
function withPoints(world: World, purchase: Purchase, giveBack: () => void) {
  const earned = pointsFor(purchase)
  giveBack()
  addLedgerEntry(world, purchase.uid, 'points', -Math.min(earned - pointsFor(purchase), walletOf(world, purchase.uid).points), '订单退款扣回赠送积分')
}

/** Orders over 5000 yuan get all remaining coupons. */
function giftsFor(world: World, { uid, pay, order_type }: Purchase) {
  if (pay < 500_000 || order_type) return []
  const given = couponsOf(world).offers.filter(({ coupon_id, left, send_type, end_time }) =>
    left > 0 && !send_type && end_time > world.now() && !hasCoupon(world, uid, coupon_id))
  for (const { coupon_id } of given) takeCoupon(world, uid, coupon_id)
  return given
}

export const teamOf = (world: World, { team, orders: [order] }: Purchase): Team | undefined =>
  productOf(world, order!.lines[0]!.product_id)?.activity?.groupBuy?.teams.find(({ team_id }) => team_id === team)

function joinTeam(world: World, purchase: Purchase) {
  const groupBuy = productOf(world, purchase.orders[0]!.lines[0]!.product_id)?.activity?.groupBuy
  if (purchase.team === undefined || !groupBuy) return
  const joined = teamOf(world, purchase)
  // If the team is full or expired, starts a new one.
  if (joined && joined.uids.length < groupBuy.people && joined.stop_time > world.now()) joined.uids.push(purchase.uid)
  else {
    purchase.team = purchase.group_order_id * 100
    groupBuy.teams.push({ team_id: purchase.team, uids: [purchase.uid], stop_time: world.now() + groupBuy.hours * 3600 })
  }
}

/** How many buyers a team still needs before its orders are shipped. */
export function countMissingBuyers(world: World, purchase: Purchase) {
  const people = productOf(world, purchase.orders[0]!.lines[0]!.product_id)?.activity?.groupBuy?.people ?? 0
  const team = teamOf(world, purchase)
  return team ? Math.max(0, people - team.uids.length) : 0
}

/** Refunds by the original payment method, up to the paid amount. For a presale, refunds the last payment first. */
export function refundPayment(world: World, order: ShopOrder, wanted: number) {
  const { purchase, balance, returned } = order
  const left = order.pay - returned
  const cents = Math.min(wanted, left)
  withPoints(world, purchase, () => { order.returned += cents })
  const later = balance?.paid_at ? Math.min(cents, Math.max(0, balance.cents - returned)) : 0
  const toWallet = (balance?.way === 'balance' ? later : 0) + (purchase.way === 'balance' ? cents - later : 0)
  addLedgerEntry(world, purchase.uid, 'money', toWallet, '商品退款')
  reduceSale(world, order, left && (left - cents) / left)
}

/**
 * Closes a completely refunded order. Returns the points that paid for it, and takes back unused coupons that came with it.
 * With several shops, returns whole points as their orders close.
 */
export function closeOrder(world: World, order: ShopOrder) {
  const { purchase } = order
  const { uid, orders } = purchase
  const pointsBack = () => Math.floor(orders.reduce((sum, { state, points }) => sum + (state === 5 ? points : 0), 0) / POINT_CENTS)
  const before = pointsBack()
  withPoints(world, purchase, () => {
    setOrderState(order, 5, world.now())
    addLedgerEntry(world, uid, 'points', pointsBack() - before, '订单退款退回积分')
  })
  if (orders.every(({ state }) => state === 5)) dropCoupons(world, uid, purchase.given.splice(0))
}

export function setOrderState(order: ShopOrder, to: OrderState, at: number) {
  order.state = to
  order.since = at
}

/** Applies everything that happens automatically over time. Called before orders are read. */
export function applyDeadlines(world: World) {
  const now = world.now()
  for (const purchase of orders.of(world).purchases) {
    if (!purchase.paid_at) {
      if (purchase.cancel_at <= now) cancelPurchase(world, purchase)
      continue
    }
    for (const order of purchase.orders) {
      if (order.state === 2 && order.since + RECEIVE_SECONDS <= now) setOrderState(order, 3, now)
      if (order.balance && !order.balance.paid_at && order.balance.until <= now && order.state === 1) {
        setOrderState(order, 5, now)
        returnStock(world, toStockItems(order))
      }
      if (order.state === 1 && countMissingBuyers(world, purchase) && teamOf(world, purchase)!.stop_time <= now) {
        closeOrder(world, order)
        returnStock(world, toStockItems(order))
        refundPayment(world, order, order.pay)
      }
    }
  }
}

/** The paid orders of all users, for the simulation. */
export const allOrders = (world: World) => orders.of(world).purchases.filter(({ paid_at }) => paid_at).flatMap(purchase => purchase.orders)

/** Marks the balance of a presale as paid. */
export function markBalancePaid(world: World, order: ShopOrder, way: PayWay) {
  applyDeadlines(world)
  const { balance } = order
  if (!balance || order.state !== 1) refuse('订单已关闭')
  if (balance.paid_at) refuse('尾款已支付')
  if (balance.from > world.now()) refuse('还没到支付尾款的时间')
  Object.assign(balance, { paid_at: world.now(), way })
  order.pay += balance.cents
  order.lines[0]!.paid += balance.cents - order.postage
}

export function payFromBalance(world: World, uid: number, cents: number, mark: () => void, title = '购买商品') {
  const undo = addLedgerEntry(world, uid, 'money', -cents, title)
  try {
    mark()
  } catch (error) {
    undo()
    throw error
  }
}
