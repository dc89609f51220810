import type { World } from '.'
import type { RefundKind, RefundState } from '@/api/refunds'
import { refuse } from '../routes'
import { returnStock } from './goods'
import {
  applyDeadlines,
  CLOSED,
  closeOrder,
  COMPLETED,
  findOrder,
  nextOrderId,
  refundPayment,
  createOrderNumber,
  setOrderState,
  TO_REVIEW,
  TO_SHIP,
} from './orders'
import type { OrderedLine, Parcel, ShopOrder } from './orders'
import { worldState } from './worldState'

// Values of `Refund.kind`
export const REFUND_ONLY = 1
export const WITH_RETURN = 2

// Values of `Refund.state`
export const CANCELLED = -2
export const REFUSED = -1
export const UNDER_REVIEW = 0
export const TO_SEND_BACK = 1
export const SENT_BACK = 2
export const REFUNDED = 3

const reasonsBeforeShipping = ['买错了，不想要了', '发货太慢，不想等了', '其他']
const reasons = ['规格型号与描述不符', '收到商品少件、破损', '质量问题，无法正常工作', ...reasonsBeforeShipping]

/** Before shipping, quality problems aren't offered as a reason. */
export const getRefundReasons = ({ state }: ShopOrder) => (state === TO_SHIP ? reasonsBeforeShipping : reasons)

export interface Refund {
  refund_order_id: number
  refund_order_sn: string
  uid: number
  order: ShopOrder
  /** 1: refund only, 2: return and refund. */
  kind: RefundKind
  /** Requested for everything that is left of the order at once (`refund/return`), not line by line. */
  isWhole: boolean
  /** `cents` is the maximum refund. The buyer may ask for less. */
  items: { line: OrderedLine; count: number; cents: number }[]
  cents: number
  /** Whether freight is refunded. */
  hasFreight: boolean
  reason: string
  /** The buyer's explanation. */
  mark: string
  pics: string[]
  /** -2: cancelled, -1: refused, 0: under review, 1: to send back, 2: sent back, 3: refunded. */
  state: RefundState
  created_at: number
  state_at: number
  fail_message: string
  parcel?: Parcel
}

const refunds = worldState('refunds', (): Refund[] => [])

export const allRefunds = (world: World) => refunds.of(world)

/** Newest first. An expired group buy has refunded the whole order, and so ends a refund that is still running. */
export function refundsOf(world: World, uid: number) {
  applyDeadlines(world)
  const ownRefunds = refunds.of(world).filter(refund => refund.uid === uid)
  for (const refund of ownRefunds)
    if (isPending(refund) && refund.order.state === CLOSED) setRefundState(world, refund, REFUNDED)
  return ownRefunds
}

export const findRefund = (world: World, uid: number, id: unknown) =>
  refundsOf(world, uid).find(({ refund_order_id }) => refund_order_id === Number(id)) ?? refuse('退款单不存在')

/** The parts of all refunds that contain this line. Leaves out cancelled and refused refunds. */
const itemsOf = (world: World, line: OrderedLine) =>
  refunds
    .of(world)
    .filter(refund => refund.state >= 0)
    .flatMap(({ items }) => items)
    .filter(item => item.line === line)

/** How many pieces of a line can still be returned. */
export const countRefundable = (world: World, line: OrderedLine) =>
  line.count - itemsOf(world, line).reduce((sum, { count }) => sum + count, 0)

/** Maximum refund for some pieces of a line, in cents. The last piece gets the rest, so that rounding loses nothing. */
export function getMaxRefund(world: World, line: OrderedLine, count: number) {
  const leftCents = line.paid - itemsOf(world, line).reduce((sum, { cents }) => sum + cents, 0)
  return count >= countRefundable(world, line)
    ? leftCents
    : Math.min(leftCents, Math.floor((line.paid * count) / line.count))
}

/** Freight is refunded once, if the whole order is refunded before shipping. */
export function getFreightRefund(
  world: World,
  order: ShopOrder,
  items: readonly { line: OrderedLine; count: number }[],
) {
  const isWholeOrder = order.lines.every(
    line => countRefundable(world, line) === (items.find(item => item.line === line)?.count ?? 0),
  )
  // A final payment includes the freight.
  const wasFreightPaid = !order.finalPayment || order.finalPayment.paid_at !== undefined
  const wasFreightRefunded = refunds
    .of(world)
    .some(refund => refund.order === order && refund.state >= 0 && refund.hasFreight)
  return order.state === TO_SHIP && isWholeOrder && wasFreightPaid && !wasFreightRefunded ? order.postage : 0
}

/** An order can be refunded in the states 1 (to ship) to 4 (completed). Deposits aren't refunded. */
export const canBeRefunded = ({ state, finalPayment }: ShopOrder) =>
  state >= 1 && state <= 4 && (!finalPayment || finalPayment.paid_at !== undefined)

interface RefundRequest {
  kind: RefundKind
  lines: OrderedLine[]
  /** Only for a single line. */
  count?: number
  cents?: number
  reason: string
  mark: string
  pics: string[]
  isWhole?: boolean
}

export function createRefund(
  world: World,
  uid: number,
  order: ShopOrder,
  { kind, lines, count, cents, reason, mark, pics, isWhole = false }: RefundRequest,
) {
  if (!canBeRefunded(order)) refuse('订单当前不能申请退款')
  if (!lines.length) refuse('请选择要退款的商品')
  const items = lines.map(line => {
    const leftCount = countRefundable(world, line)
    if (!leftCount) refuse(`“${line.info.product.store_name}”已申请过退款`)
    const requested = lines.length === 1 ? (count ?? leftCount) : leftCount
    if (!Number.isInteger(requested) || requested < 1 || requested > leftCount) refuse(`最多可退${leftCount}件`)
    return { line, count: requested, cents: getMaxRefund(world, line, requested) }
  })
  const freight = getFreightRefund(world, order, items)
  const maxCents = items.reduce((sum, item) => sum + item.cents, 0) + freight
  const requestedCents = cents ?? maxCents
  if (!(requestedCents > 0) || requestedCents > maxCents) refuse('退款金额不正确，请重新填写')
  if (!reasons.includes(reason)) refuse('请选择退款原因')
  const now = world.now()
  const refund_order_id = nextOrderId(world)
  const refund: Refund = {
    refund_order_id,
    refund_order_sn: createOrderNumber('TK', now, refund_order_id),
    uid,
    order,
    // Without a parcel, there is nothing to send back. `take`: the buyer picks the order up.
    kind: order.state === TO_SHIP || order.take ? REFUND_ONLY : kind,
    isWhole,
    items,
    cents: requestedCents,
    hasFreight: freight > 0,
    reason,
    mark: mark.slice(0, 100),
    pics,
    state: UNDER_REVIEW,
    created_at: now,
    state_at: now,
    fail_message: '',
  }
  refunds.of(world).unshift(refund)
  return refund
}

export function setRefundState(world: World, refund: Refund, newState: RefundState) {
  refund.state = newState
  refund.state_at = world.now()
}

export function cancelRefund(world: World, refund: Refund) {
  if (refund.state === CANCELLED) return
  if (refund.state !== UNDER_REVIEW && refund.state !== TO_SEND_BACK) refuse('当前不能取消售后')
  setRefundState(world, refund, CANCELLED)
}

/** The shop's decision. With a message, it refuses. Otherwise it asks for the goods, or refunds immediately. */
export function decideRefund(world: World, refund: Refund, fail_message = '') {
  if (refund.state !== UNDER_REVIEW) return
  if (fail_message) {
    refund.fail_message = fail_message
    setRefundState(world, refund, REFUSED)
  } else if (refund.kind === WITH_RETURN) setRefundState(world, refund, TO_SEND_BACK)
  else finishRefund(world, refund)
}

export const isPending = ({ state }: Refund) => state >= UNDER_REVIEW && state < REFUNDED

export const findPendingRefund = (world: World, order: ShopOrder) =>
  refundsOf(world, order.purchase.uid).find(refund => refund.order === order && isPending(refund))

/** Whether all pieces are refunded. A running refund can still be refused. */
const isRefunded = (world: World, line: OrderedLine) =>
  countRefundable(world, line) === 0 &&
  !refunds.of(world).some(refund => isPending(refund) && refund.items.some(item => item.line === line))

/** Completes an order when the buyer has reviewed all products, except those that were refunded. */
export function completeIfReviewed(world: World, order: ShopOrder) {
  if (order.state === TO_REVIEW && order.lines.every(line => line.reviewed || isRefunded(world, line)))
    setOrderState(order, COMPLETED, world.now())
}

/** Refunds the money. Closes the order if nothing is left of it, and completes it if the rest is reviewed. */
export function finishRefund(world: World, refund: Refund) {
  const { order, items, cents, kind } = refund
  const needsRestocking = kind === WITH_RETURN || order.state === TO_SHIP
  setRefundState(world, refund, REFUNDED)
  refundPayment(world, order, cents)
  if (needsRestocking)
    returnStock(
      world,
      items.map(({ line: { product_id, unique }, count }) => ({ product_id, unique, count })),
    )
  if (
    order.lines.every(line => countRefundable(world, line) === 0) &&
    refunds.of(world).every(one => one.order !== order || one.state < 0 || one.state === REFUNDED)
  ) {
    closeOrder(world, order)
  } else completeIfReviewed(world, order)
}

/** `ids` is a list, or a text with commas. */
export const findLines = (world: World, uid: number, orderId: unknown, ids: unknown) => {
  const order = findOrder(world, uid, orderId)
  const requestedIds = (Array.isArray(ids) ? ids : String(ids ?? '').split(',')).map(Number)
  return { order, lines: order.lines.filter(({ order_product_id }) => requestedIds.includes(order_product_id)) }
}
