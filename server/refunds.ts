/*
 * Lets buyers request refunds, follow them and send goods back, and also plays the shops' part.
 * The routes look up orders and refunds by the signed-in user, and leave limits and state changes
 * largely to `./world/refunds`. A new refund waits under review until the timer at the end decides
 * about it. If goods have to come back, `refund/send` attaches a parcel, and the timer finishes
 * the refund once that has arrived. Returns of whole orders use the same `createRefund`, but are
 * marked with `isWhole` and listed separately.
 */
import type {
  RefundOffer,
  RefundOrderDetail,
  ReturnEntry,
  ReturnLine,
  ReturnOffer,
  ReturnShipment,
} from '@/api/refunds'
import { toMerchant } from './orders'
import { createRoutes, paged, refuse, reply, toTrimmedText } from './routes'
import type { World } from './world'
import { formatYuanWithCents } from './world/goods'
import { findOrder, ordersOf, paymentMethodNames, TO_SHIP } from './world/orders'
import type { OrderedLine, ShopOrder } from './world/orders'
import { hasArrived, sendParcel, toParcelRecord } from './world/parcels'
import {
  allRefunds,
  decideRefund,
  createRefund,
  cancelRefund,
  countRefundable,
  findLines,
  findRefund,
  finishRefund,
  getFreightRefund,
  canBeRefunded,
  setRefundState,
  REFUNDED,
  REFUND_ONLY,
  SENT_BACK,
  TO_SEND_BACK,
  UNDER_REVIEW,
  WITH_RETURN,
  getRefundReasons,
  refundsOf,
  getMaxRefund,
} from './world/refunds'
import type { Refund } from './world/refunds'
import { formatTime } from './world/time'

export const routes = createRoutes()

/** Seconds in which a shop has to check returned goods. */
const CHECK_SECONDS = 7 * 86400

/**
 * Anything but an array counts as an empty list, and surplus entries are dropped without an error.
 */
const readTexts = (value: unknown, maxCount: number) =>
  (Array.isArray(value) ? value : []).map(String).slice(0, maxCount)

routes.get<RefundOffer>('refund/offer/:id', ({ world, user, params, query }) => {
  const { order, lines } = findLines(world, user.uid, params.id, query.order_product_id)
  const refundableLines = lines.filter(line => countRefundable(world, line) > 0)
  if (!canBeRefunded(order)) refuse('订单当前不能申请退款')
  if (!refundableLines.length) refuse('这些商品已申请过退款')
  // Offers all pieces that are left of each line. The freight is worked out for exactly this set,
  // so it has to be computed from the same `items` as the prices.
  const items = refundableLines.map(line => ({ line, count: countRefundable(world, line) }))
  const freight = getFreightRefund(world, order, items)
  // Lines with nothing left to refund don't count: an order of two lines, one of them fully
  // refunded, is treated as a single line, and the buyer can choose a number of pieces.
  const isSingleLine = refundableLines.length === 1
  return {
    productData: {
      product: items.map(({ line, count }) => ({
        order_product_id: line.order_product_id,
        refund_num: count,
        // The maximum refund for one piece, for two, and so on. Freight is only refunded with the last piece of the
        // order. With several lines, the buyer can't choose a number of pieces, and only the total `refund_price`
        // contains the freight.
        refund_prices: Array.from({ length: count }, (_, index) =>
          formatYuanWithCents(
            getMaxRefund(world, line, index + 1) + (isSingleLine && index + 1 === count ? freight : 0),
          ),
        ),
        cart_info: line.info,
      })),
    },
    refund_price: formatYuanWithCents(
      items.reduce((sum, { line, count }) => sum + getMaxRefund(world, line, count), 0) + freight,
    ),
    // In spite of its name, the field has the type of the order, such as 2 for a presale.
    order_status: order.purchase.order_type,
    status: freight ? 0 : 1, // 0: the amount includes freight
    reasons: getRefundReasons(order),
  }
})

routes.post<{ refund_order_id: number }>('refund/create/:id', ({ world, user, params, body }) => {
  const { order, lines } = findLines(world, user.uid, params.id, body.order_product_id)
  // Any `refund_type` other than `WITH_RETURN` becomes a refund without return. A missing
  // `refund_num` stays undefined instead of becoming NaN. The price arrives in yuan and is rounded
  // because the product can be slightly off: 19.99 * 100 gives 1998.9999999999998, which has to
  // become 1999 cents.
  const { refund_order_id } = createRefund(world, user.uid, order, {
    kind: Number(body.refund_type) === WITH_RETURN ? WITH_RETURN : REFUND_ONLY,
    lines,
    count: body.refund_num === undefined ? undefined : Number(body.refund_num),
    cents: Math.round(Number(body.refund_price) * 100),
    reason: String(body.refund_message),
    mark: String(body.mark ?? ''),
    pics: readTexts(body.pics, 9),
  })
  return { refund_order_id }
})

// States of a refund: 0 under review, 1 to send back, 2 sent back, 3 refunded. Below 0, it was refused or cancelled.

function toRefund(world: World, refund: Refund): RefundOrderDetail {
  const { order, items, state, state_at, created_at, cents, kind, parcel } = refund
  // The two payments of a presale may have different methods.
  const paymentMethods = new Set(
    [order.finalPayment?.paymentMethod, order.purchase.paymentMethod].filter(method => method !== undefined),
  )
  // `datatime` is the end of the shop's time for checking, in seconds: `state_at` plus 604800 as
  // soon as there is a parcel, and 0 before. `refund_num` adds up the pieces of all lines.
  return {
    refund_order_id: refund.refund_order_id,
    refund_order_sn: refund.refund_order_sn,
    order_id: order.order_id,
    status: state,
    refund_type: kind,
    refund_price: formatYuanWithCents(cents),
    refund_way: [...paymentMethods].map(method => paymentMethodNames[method]).join('、'),
    refund_num: items.reduce((sum, { count }) => sum + count, 0),
    create_time: formatTime(created_at),
    status_time: formatTime(created_at), // the app shows it as 申请时间
    datatime: parcel ? state_at + CHECK_SECONDS : 0,
    refund_message: refund.reason,
    mark: refund.mark,
    pics: refund.pics,
    fail_message: refund.fail_message,
    mer_delivery_user: '周岩',
    phone: '13817706625',
    mer_delivery_address: '上海市嘉定区墨玉南路 888 号 3 号库售后组',
    refundProduct: items.map(({ line, count }) => ({
      refund_num: count,
      product: {
        order_product_id: line.order_product_id,
        product_type: order.purchase.order_type,
        cart_info: line.info,
      },
    })),
    merchant: toMerchant(world, order.mer_id),
  }
}

routes.get<RefundOrderDetail>('refund/detail/:id', ({ world, user, params }) =>
  toRefund(world, findRefund(world, user.uid, params.id)),
)

// Pages before converting, so that the details are built only for the refunds on the page.
routes.get<{ list: RefundOrderDetail[] }>('refund/list', ({ world, user, query }) => ({
  list: paged(refundsOf(world, user.uid), query).list.map(refund => toRefund(world, refund)),
}))

routes.post('refund/cancel/:id', ({ world, user, params }) => {
  cancelRefund(world, findRefund(world, user.uid, params.id))
  return reply('已取消售后')
})

routes.post('refund/send/:id', ({ world, user, params, body }) => {
  const refund = findRefund(world, user.uid, params.id)
  // A repeated submission gets the same success reply and keeps the first parcel. This has to come
  // before the next check, which would refuse it.
  if (refund.state === SENT_BACK) return reply('提交成功')
  if (refund.state !== TO_SEND_BACK) refuse('当前不需要退回商品')
  // Both texts are required after trimming. They are spread last into the parcel below, so they
  // take precedence over whatever `sendParcel` returns for these fields. The order's address is
  // replaced there, because this parcel travels to the shop.
  const carrier = toTrimmedText(body.delivery_type) || refuse('请填写物流公司')
  const number = toTrimmedText(body.delivery_id) || refuse('请填写快递单号')
  // The parcel's events follow one another every six seconds.
  refund.parcel = { ...sendParcel({ ...refund.order, address: '上海市嘉定区' }, world.now(), 6), carrier, number }
  // The parcel has to be set before the state: the timer reads `refund.parcel!` for every refund
  // that was sent back.
  setRefundState(world, refund, SENT_BACK)
  return reply('提交成功')
})

routes.get<ReturnShipment>('refund/logistics/:id', ({ world, user, params }) => {
  const { parcel } = findRefund(world, user.uid, params.id)
  const { delivery_name, delivery_id, events } = parcel ? toParcelRecord(world, parcel) : refuse('还没有退回商品')
  return { orderInfo: { delivery_type: delivery_name, delivery_id }, expressList: events }
})

// Returns of whole orders

/** `cart_num` is the ordered quantity, including pieces that were refunded before. */
const toReturnLine = ({ count, info: { product, productAttr } }: OrderedLine): ReturnLine => ({
  cart_num: count,
  productInfo: {
    image: productAttr.image || product.image,
    store_name: product.store_name,
    price: productAttr.price,
    ...(productAttr.sku && { attrInfo: { price: productAttr.price, suk: productAttr.sku } }),
  },
})

/**
 * Used by both `refund/return` routes, so that the request covers the same lines as the offer.
 */
const getRefundableLines = (world: World, order: ShopOrder) =>
  order.lines.filter(line => countRefundable(world, line) > 0)

routes.get<ReturnOffer>('refund/return/:id', ({ world, user, params }) => {
  const order = findOrder(world, user.uid, params.id)
  const lines = getRefundableLines(world, order)
  if (!canBeRefunded(order) || !lines.length) refuse('订单当前不能申请退货')
  // `total_num` and `pay_price` cover only what can still be refunded, unlike `cart_num`. With 3
  // pieces ordered and 1 refunded before, the line shows 3 while the total counts 2. Freight isn't
  // added to this price.
  return {
    orderInfo: {
      cartInfo: lines.map(toReturnLine),
      total_num: lines.reduce((sum, line) => sum + countRefundable(world, line), 0),
      pay_price: formatYuanWithCents(
        lines.reduce((sum, line) => sum + getMaxRefund(world, line, countRefundable(world, line)), 0),
      ),
    },
    RefundArray: getRefundReasons(order),
  }
})

routes.post<{ refund_order_id: number }>('refund/return/:id', ({ world, user, params, body }) => {
  const order = findOrder(world, user.uid, params.id)
  // Passes neither a count nor an amount, so `createRefund` has to determine both from the lines
  // and `isWhole`.
  const { refund_order_id } = createRefund(world, user.uid, order, {
    kind: WITH_RETURN,
    lines: getRefundableLines(world, order),
    reason: String(body.refund_reason_wap),
    mark: String(body.refund_reason_wap_explain ?? ''),
    pics: readTexts(body.refund_reason_wap_img, 3),
    isWhole: true,
  })
  return { refund_order_id }
})

routes.get<{ list: ReturnEntry[] }>('refund/returns', ({ world, user, query }) => {
  // Negative states are left out, so a refused or cancelled return disappears from this list.
  const returns = refundsOf(world, user.uid).filter(({ isWhole, state }) => isWhole && state >= 0)
  // Starts from the orders, so that an order with several returns appears once. Orders are
  // compared by identity, which works only while a refund holds the very object that `ordersOf`
  // returns.
  const orders = ordersOf(world, user.uid).filter(order => returns.some(refund => refund.order === order))
  return {
    list: paged(orders, query).list.map(order => {
      const refund = returns.find(refund => refund.order === order)!
      // `_type` -2: refunded, -1: not yet.
      return {
        order_id: order.order_id,
        pay_price: formatYuanWithCents(order.pay),
        _status: { _type: refund.state === REFUNDED ? -2 : -1 },
        cartInfo: order.lines.map(toReturnLine),
      }
    }),
  }
})

// Simulated shops

/** Seconds until a shop decides about a refund. */
const REVIEW_SECONDS = 12

routes.everySecond(({ world }) => {
  for (const refund of allRefunds(world)) {
    // The wait counts from `state_at`, and it applies to returned goods too: even a parcel that
    // has arrived is handled 12 seconds after that time at the earliest.
    if (world.now() - refund.state_at < REVIEW_SECONDS) continue
    if (refund.state === UNDER_REVIEW) {
      // Proof is demanded only for shipped goods reported as defective without any picture. The
      // reason is compared as a whole text, so rewording it in the list of reasons without
      // changing it here would end the demand for pictures.
      const wasShipped = refund.order.state > TO_SHIP
      const needsProof = wasShipped && refund.reason === '质量问题，无法正常工作' && !refund.pics.length
      // Without a text, the shop agrees.
      decideRefund(world, refund, needsProof ? '请上传能看清故障的照片后再次申请' : '')
    } else if (refund.state === SENT_BACK && hasArrived(world, refund.parcel!)) finishRefund(world, refund)
  }
})
