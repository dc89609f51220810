/*
 * Answers the app's requests about orders, from payment to delivery, and plays the shops that ship
 * them. A purchase is one checkout and holds one order per shop; while it is unpaid, the app sees
 * it as a single entry under the id of the checkout, later as separate orders with their own ids.
 * The routes look up purchases and orders of the signed-in user in the world, change them through
 * the functions of the world modules and turn amounts in cents into yuan text. A job that runs
 * every second applies deadlines and moves orders on from packing to delivery.
 */
import type {
  GroupOrder,
  MallOrderDetail,
  OrderEntry,
  OrderLine,
  OrderMerchant,
  OrderStatusCounts,
  PaymentStart,
  PayResult,
  PresellOrder,
  Shipment,
} from '@/api/orders'
import { startPayment } from './payments'
import { exchangeResult, exchangeShipment } from './points'
import { createRoutes, paged, refuse, reply } from './routes'
import type { World } from './world'
import { addCartLine } from './world/cart'
import { findExchange } from './world/exchanges'
import { isOnSale, productOf, formatYuan, skuOf, formatYuanWithCents } from './world/goods'
import {
  paidOrders,
  cancelPurchase,
  findOrder,
  findPurchase,
  isUnpaid,
  applyDeadlines,
  markFinalPaymentPaid,
  markPaid,
  countMissingBuyers,
  setOrderState,
  ordersOf,
  getEarnedPoints,
  purchasesOf,
  readPaymentMethod,
  RECEIVE_SECONDS,
  CLOSED,
  SHIPPED,
  TO_REVIEW,
  TO_SHIP,
  teamOf,
  paymentMethodNames,
} from './world/orders'
import type { PaymentMethod, Purchase, ShopOrder } from './world/orders'
import { isReceiptConfirmed, PACKING_SECONDS, PARCEL_STEP_SECONDS, sendParcel, toParcelRecord } from './world/parcels'
import { countRefundable, isPending, canBeRefunded, REFUNDED, refundsOf, findPendingRefund } from './world/refunds'
import { FIRST_GENERATED_UID } from './world/seed/people'
import { formatDay, formatTime } from './world/time'
import { POINT_CENTS } from './world/wallet'

export const routes = createRoutes()

// Payments

/** Finds the amount due: a whole checkout or, with `orderType` 1, the final payment of a presale. */
function findAmountDue(world: World, uid: number, id: string, orderType: unknown) {
  // The value comes from a JSON body or from a query string, so 1 and '1' both have to work. The
  // id then belongs to a shop's order; in the other case, to a checkout.
  if (Number(orderType) === 1) {
    const order = findOrder(world, uid, id)
    const { cents = 0, paid_at } = order.finalPayment ?? {}
    return {
      purchase: order.purchase,
      cents,
      isPaid: paid_at !== undefined,
      // Both branches return the same shape, so the callers needn't know which payment it is. This
      // callback marks the final payment and leaves the record of the deposit to markPaid.
      onPaid: (paymentMethod: PaymentMethod) => markFinalPaymentPaid(world, order, paymentMethod),
    }
  }
  const purchase = findPurchase(world, uid, id)
  return {
    purchase,
    cents: purchase.pay,
    isPaid: purchase.paid_at !== undefined,
    onPaid: (paymentMethod: PaymentMethod) => markPaid(world, purchase, paymentMethod),
  }
}

routes.post<PaymentStart>('order/pay/:id', ({ world, user, params, body }) => {
  const paymentMethod = readPaymentMethod(body.pay_type)
  const { purchase, cents, isPaid, onPaid } = findAmountDue(world, user.uid, params.id!, body.order_type)
  // Has to come before the payment starts, or money could be taken for an order whose stock was
  // already returned.
  if (purchase.cancelled) refuse('订单已取消，请重新下单')
  // The method is fixed once the purchase is paid. If a deposit was paid by WeChat and the final
  // payment now comes from the balance, the purchase keeps WeChat, and each part can be refunded
  // by its own method.
  if (!purchase.paid_at) purchase.paymentMethod = paymentMethod
  return startPayment(world, Number(params.id), paymentMethod, {
    uid: user.uid,
    cents,
    isPaid,
    // Passes on the method of this request, which for a final payment can differ from the one
    // stored in the purchase.
    onPaid: () => onPaid(paymentMethod),
  })
})

/**
 * The Record type makes the compiler demand a number for each payment method that is added.
 */
export const paymentMethodNumbers: Record<PaymentMethod, number> = { wechat: 1, alipay: 4, balance: 0 }

routes.get<PayResult>('order/pay-result/:id', ({ world, user, params, query }) => {
  const exchange = findExchange(world, user.uid, params.id) // an order paid with points
  if (exchange) return exchangeResult(exchange)
  const { purchase, cents, isPaid } = findAmountDue(world, user.uid, params.id!, query.order_type)
  // Before a payment has been started, the purchase may have no method, and the reply then shows
  // the balance.
  const { group_order_sn, created_at, paymentMethod = 'balance', order_type, activity_id, givenCoupons } = purchase
  // A coupon with a start time is shown with its period, any other with the days that are left.
  // These are rounded up: with 36 hours to go, the app shows 2 days. Points count as earned only
  // when the amount asked for is paid.
  return {
    paid: isPaid ? 1 : 0,
    group_order_sn,
    create_time: formatTime(created_at),
    pay_type: paymentMethodNumbers[paymentMethod],
    integral: 0,
    pay_price: formatYuanWithCents(cents),
    give_integral: isPaid ? getEarnedPoints(purchase) : 0,
    activity_type: order_type,
    activity_id,
    couponList: givenCoupons.map(({ price, title, min_price, start_time, end_time }) => ({
      coupon_price: formatYuan(price),
      title,
      use_min_price: formatYuan(min_price),
      ...(start_time
        ? { coupon_type: 1, use_start_time: formatDay(start_time), use_end_time: formatDay(end_time) }
        : { coupon_type: 0, coupon_time: Math.ceil((end_time - world.now()) / 86400) }),
    })),
  }
})

// Orders. Their `state` is 0: to pay, 1: to ship, 2: shipped, 3: to review, 4: completed, 5: closed.

export function toMerchant(world: World, mer_id: number): OrderMerchant {
  // The shop must exist in the world. An unknown id would make the destructuring throw.
  const { mer_name, staff } = world.merchants.get(mer_id)!
  // Shops without customer service agents are reached by phone, except the company's own shop (1). Shop 8 has no phone
  // number either.
  return {
    mer_id,
    mer_name,
    services_type: mer_id === 1 || staff.length ? 0 : 1,
    service_phone: mer_id === 8 ? '' : '400-820-6868',
  }
}

/**
 * Here `refund_num` is the number of pieces that can still be refunded, unlike `refunded_num` of
 * an entry, which counts those already refunded.
 */
const toLines = (world: World, order: ShopOrder): OrderLine[] =>
  order.lines.map(line => ({
    order_product_id: line.order_product_id,
    product_id: line.product_id,
    product_num: line.count,
    refund_num: canBeRefunded(order) ? countRefundable(world, line) : 0,
    is_reply: line.reviewed ? 1 : 0,
    cart_info: line.info,
  }))

function toPresale(world: World, { finalPayment, state, purchase }: ShopOrder): PresellOrder | undefined {
  if (!finalPayment || (purchase.cancelled && !purchase.paid_at)) return undefined // neither payment was made
  const now = world.now()
  // A presale that was paid in time doesn't end when its period does. With a period from 100 to
  // 200, an unpaid one has status 0 at 99, 1 at 150 and 2 at 200, while a paid one still has 1 at
  // 200.
  const hasEnded = state === CLOSED || (now >= finalPayment.until && !finalPayment.paid_at)
  const statusBeforeEnd = now >= finalPayment.from ? 1 : 0 // 0: can't be paid yet, 1: can be paid
  return {
    activeStatus: hasEnded ? 2 : statusBeforeEnd,
    pay_price: formatYuanWithCents(finalPayment.cents),
    paid: finalPayment.paid_at ? 1 : 0,
    final_start_time: formatTime(finalPayment.from),
    final_end_time: formatTime(finalPayment.until),
  }
}

/**
 * Works for order lines and refund items alike, since both have a count. An empty list gives 0.
 */
const sumCounts = (rows: { count: number }[]) => rows.reduce((sum, { count }) => sum + count, 0)

const countPieces = (orders: ShopOrder[]) => sumCounts(orders.flatMap(({ lines }) => lines))

/**
 * Counts pieces, not requests. The check that `refunded` isn't 0 matters for an order that cost
 * nothing: its two amounts are equal from the start, and it would otherwise count as refunded.
 */
function countRefunded(world: World, order: ShopOrder) {
  // An expired group buy is refunded without a request.
  if (order.refunded && order.refunded === order.pay) return countPieces([order])
  // Compares the order objects themselves, so a refund must refer to the same object as the
  // purchase and not to a copy. Open and refused requests don't count.
  const finishedRefunds = refundsOf(world, order.purchase.uid).filter(
    refund => refund.order === order && refund.state === REFUNDED,
  )
  return sumCounts(finishedRefunds.flatMap(({ items }) => items))
}

/**
 * Shows one shop's order, so `mer_count` is 1; the entry for an unpaid checkout starts from this
 * one and replaces the fields that cover several shops. `refunding` isn't a flag but the id of the
 * open request, or 0 without one.
 */
const toEntry = (world: World, order: ShopOrder): OrderEntry => ({
  order_id: order.order_id,
  status: order.state,
  mer_id: order.mer_id,
  merchant: toMerchant(world, order.mer_id),
  mer_count: 1,
  activity_type: order.purchase.order_type,
  pay_price: formatYuanWithCents(order.pay),
  total_num: countPieces([order]),
  refunded_num: countRefunded(world, order),
  refunded_price: formatYuanWithCents(order.refunded),
  orderProduct: toLines(world, order),
  presellOrder: toPresale(world, order),
  has_parcel: order.parcel !== undefined,
  refunding: findPendingRefund(world, order)?.refund_order_id ?? 0,
})

/** An unpaid checkout is a single entry, even with several shops. */
const toUnpaidEntry = (world: World, purchase: Purchase): OrderEntry => ({
  ...toEntry(world, purchase.orders[0]!),
  order_id: purchase.group_order_id,
  status: 0,
  mer_count: purchase.orders.length,
  pay_price: formatYuanWithCents(purchase.pay),
  total_num: countPieces(purchase.orders),
  orderProduct: purchase.orders.flatMap(order => toLines(world, order)),
})

/**
 * Once its deposit is paid, a presale has the state "to ship" although more than half of the price
 * may be open. Lists, counts and the simulated shipping all need this check to tell it from an
 * order that can be packed.
 */
const waitsForFinalPayment = ({ state, finalPayment }: ShopOrder) =>
  state === TO_SHIP && finalPayment !== undefined && !finalPayment.paid_at
/**
 * Between the deposit and the start of the final payment, this is false as well. Such an order
 * appears neither as to pay nor as to ship, only in the list of all orders.
 */
const isFinalPaymentDue = (world: World, order: ShopOrder) =>
  waitsForFinalPayment(order) && order.finalPayment!.from <= world.now()

routes.get<{ list: OrderEntry[] }>('order/list', ({ world, user, query }) => {
  // Without a status, the list shows all orders.
  const status = Number(query.status ?? -1)
  const searchText = (query.keyword ?? '').trim().toLowerCase()
  const hasStatus = (order: ShopOrder) => {
    if (status === -1) return true // all orders
    // An order that waits for the final payment isn't to ship (1). It is to pay (0) as soon as that payment can be
    // made.
    return status === 0 ? isFinalPaymentDue(world, order) : order.state === status && !waitsForFinalPayment(order)
  }
  // Keeps the searchable numbers beside each entry, because an entry has no field for them. An
  // unpaid checkout gives one element, any other purchase one for each of its visible orders that
  // fits the status.
  const entries = purchasesOf(world, user.uid).flatMap((purchase): { numbers: string[]; entry: OrderEntry }[] => {
    const { group_order_sn } = purchase
    if (isUnpaid(purchase))
      return status === 0 || status === -1 ? [{ numbers: [group_order_sn], entry: toUnpaidEntry(world, purchase) }] : []
    return purchase.orders
      .filter(order => !order.isHidden && hasStatus(order))
      .map(order => ({ numbers: [group_order_sn, order.order_sn], entry: toEntry(world, order) }))
  })
  /** Numbers have to match completely, names of shops and products partly. */
  const matchesSearch = ({ numbers, entry: { merchant, orderProduct, order_id } }: (typeof entries)[number]) => {
    const names = [merchant.mer_name, ...orderProduct.map(({ cart_info }) => cart_info.product.store_name)]
    return (
      [...numbers, String(order_id)].some(number => number.toLowerCase() === searchText) ||
      names.some(name => name.toLowerCase().includes(searchText))
    )
  }
  // The search runs before the paging, so matches from later pages move up and fill the first one.
  const matchingEntries = entries.filter(entry => !searchText || matchesSearch(entry)).map(({ entry }) => entry)
  return { list: paged(matchingEntries, query).list }
})

routes.get<OrderStatusCounts>('order/counts', ({ world, user }) => countOrders(world, user.uid))

export function countOrders(world: World, uid: number): OrderStatusCounts {
  const orders = ordersOf(world, uid)
  // Uses the same rule as the order list, so that a badge and the list behind it agree.
  const count = (status: number) =>
    orders.filter(order => order.state === status && !waitsForFinalPayment(order)).length
  // A checkout counts once, however many shops it has. One unpaid checkout with two shops and one
  // final payment that is due give 2 to pay. Refunds are counted by open request, so one order can
  // count more than once.
  return {
    noPay:
      purchasesOf(world, uid).filter(isUnpaid).length + orders.filter(order => isFinalPaymentDue(world, order)).length,
    noPostage: count(TO_SHIP),
    noDeliver: count(SHIPPED),
    noComment: count(TO_REVIEW),
    refund: refundsOf(world, uid).filter(isPending).length,
  }
}

routes.get<Omit<GroupOrder, 'orderList'>>('order/group/:id', ({ world, user, params }) => {
  const purchase = findPurchase(world, user.uid, params.id)
  if (purchase.cancelled) refuse('订单已取消')
  const { orders, group_order_id } = purchase
  // Adds up one amount over the orders of all shops, for the totals in the reply below.
  const sum = (amount: (order: ShopOrder) => number) => orders.reduce((total, order) => total + amount(order), 0)
  const shops = orders.map(order => ({
    merchant: toMerchant(world, order.mer_id),
    mer_id: order.mer_id,
    activity_type: purchase.order_type,
    order_type: purchase.order_model, // other replies call it `order_model`. 2: a service without delivery
    order_extend: purchase.extend,
    receipt_title: purchase.receipts[order.mer_id]?.receipt_title,
    pay_price: formatYuanWithCents(order.pay),
    presellOrder: toPresale(world, order),
    orderProduct: toLines(world, order),
  }))
  // Takes two fields out of the first shop, because the reply for a single shop has them under
  // other names. The rest is spread into that reply.
  const { merchant: storeInfo, orderProduct: order_product, ...firstShop } = shops[0]!
  // The real server uses both names.
  const orderList = group_order_id % 2 ? { order_list: shops } : { orderList: shops }
  // The last `pay_price` has to stay behind the spread, since a single shop brings its own field
  // of that name and the purchase's total must win. With a final payment, freight is shown as 0 at
  // this stage.
  return {
    group_order_id,
    group_order_sn: purchase.group_order_sn,
    paid: purchase.paid_at ? 1 : 0,
    create_time: formatTime(purchase.created_at),
    cancel_time: formatTime(purchase.cancel_at),
    ...purchase.receiver,
    total_price: formatYuanWithCents(sum(({ goods }) => goods)),
    pay_postage: formatYuanWithCents(
      purchase.orders.some(({ finalPayment }) => finalPayment) ? 0 : sum(({ postage }) => postage),
    ),
    coupon_price: formatYuanWithCents(sum(({ coupon }) => coupon)),
    integral: purchase.points,
    // A shop's order has the value of the points in cents, the purchase their number.
    integral_price: formatYuanWithCents(sum(({ points }) => points)),
    // The real server returns a single shop in this form.
    ...(shops.length === 1 ? { ...firstShop, storeInfo, order_product } : orderList),
    pay_price: formatYuanWithCents(purchase.pay),
  }
})

routes.post('order/group/cancel/:id', ({ world, user, params }) => {
  const purchase = findPurchase(world, user.uid, params.id)
  // A paid deposit counts as paid, too. From then on, money only comes back through a refund.
  if (purchase.paid_at) refuse('订单已支付，不能取消')
  // Cancels the checkout as a whole, with the orders of all its shops.
  cancelPurchase(world, purchase)
  return reply('订单已取消')
})

routes.get<MallOrderDetail>('order/detail/:id', ({ world, user, params }) => {
  // Unpaid orders have the id of their checkout.
  const unpaidPurchase = purchasesOf(world, user.uid).find(
    one => isUnpaid(one) && one.group_order_id === Number(params.id),
  )
  // The first shop's order stands for an unpaid checkout. Its id isn't used for the search,
  // because the app only knows the checkout's id until the payment.
  const order = unpaidPurchase?.orders[0] ?? findOrder(world, user.uid, params.id)
  const { purchase } = order
  // Freight stays 0 until the final payment of a presale is made. `auto_receive_time` is a time in
  // seconds and not formatted text like the other times; outside of delivery it is 0. The payment
  // method is set whenever `paid_at` is, as paying goes through the route that stores it.
  return {
    ...(unpaidPurchase ? toUnpaidEntry(world, unpaidPurchase) : toEntry(world, order)),
    order_sn: unpaidPurchase ? unpaidPurchase.group_order_sn : order.order_sn,
    create_time: formatTime(purchase.created_at),
    paid: purchase.paid_at ? 1 : 0,
    pay_way: purchase.paid_at ? paymentMethodNames[purchase.paymentMethod!] : '',
    ...purchase.receiver,
    total_price: formatYuanWithCents(order.goods),
    pay_postage: formatYuanWithCents(order.finalPayment && !order.finalPayment.paid_at ? 0 : order.postage),
    coupon_price: formatYuanWithCents(order.coupon),
    integral: order.points / POINT_CENTS, // a shop's order has the value of the points in cents
    integral_price: formatYuanWithCents(order.points),
    mark: order.mark,
    order_extend: purchase.extend,
    receipt_title: purchase.receipts[order.mer_id]?.receipt_title,
    auto_receive_time: order.state === SHIPPED ? order.stateChangedAt + RECEIVE_SECONDS : 0,
    parcel: order.parcel && toParcelRecord(world, order.parcel),
    take: order.take,
    order_model: purchase.order_model,
    group_missing: order.state === TO_SHIP ? countMissingBuyers(world, purchase) : 0,
  }
})

routes.post('order/receive/:id', ({ world, user, params }) => {
  const order = findOrder(world, user.uid, params.id)
  // Relies on the numeric order of the states. Closed has the highest number and would pass the
  // first comparison, so it needs its own check.
  if (order.state < SHIPPED || order.state === CLOSED) refuse('订单当前不能确认收货')
  // Confirming again is accepted but changes nothing, so an order that is already reviewed doesn't
  // fall back to "to review".
  if (order.state === SHIPPED) setOrderState(order, TO_REVIEW, world.now())
  return reply('已确认收货')
})

routes.post<{ cart_id: number[] }>('order/again/:id', ({ world, user, params }) => {
  const { lines } = findOrder(world, user.uid, params.id)
  // Checks all lines before the first one is added below. If the last product is sold out, the
  // request is refused and nothing has been added.
  const cartLines = lines.map(({ product_id, unique, count, info }) => {
    const product = productOf(world, product_id)
    const sku = skuOf(product, unique)
    // Takes the name from the order's own copy of the product data, because the product may no
    // longer exist.
    if (!product || !sku || !isOnSale(world, product)) refuse(`“${info.product.store_name}”已下架`)
    if (!sku.stock) refuse(`“${product.store_name}”已售罄`)
    // 1: goes to the checkout, not into the cart.
    return { uid: user.uid, product_id, unique, cart_num: Math.min(count, sku.stock), is_new: 1 as const }
  })
  return { cart_id: cartLines.map(line => addCartLine(world, line).cart_id) }
})

routes.get<Shipment>('order/logistics/:id', ({ world, user, params }) => {
  // Orders paid with points use the same route and are looked up first, since findOrder is meant
  // for bought ones.
  const exchange = findExchange(world, user.uid, params.id)
  if (exchange) return exchangeShipment(world, exchange)
  const { parcel, lines, purchase } = findOrder(world, user.uid, params.id)
  // The page shows one product, so the first line stands for the whole parcel.
  const { info, count } = lines[0]!
  // `refuse` doesn't return, which is why it can stand in the place of a parcel record here.
  const { delivery_name, delivery_id, events } = parcel ? toParcelRecord(world, parcel) : refuse('商家还没有发货')
  // A presale price takes precedence over the regular price of the variant.
  return {
    orderInfo: { delivery_name, delivery_id, activity_type: purchase.order_type },
    product: {
      product_price: info.productPresellAttr?.presell_price ?? info.productAttr.price,
      product_num: count,
      cart_info: info,
    },
    expressList: events,
  }
})

// Presales

routes.get<{ list: OrderEntry[] }>('order/presell/list', ({ world, user, query }) => ({
  list: paged(
    ordersOf(world, user.uid).filter(({ purchase }) => purchase.order_type === 2),
    query,
  ).list.map(order => ({
    ...toEntry(world, order),
    // For a presale with a deposit, only the deposit.
    pay_price: formatYuanWithCents(order.pay - (order.finalPayment?.paid_at ? order.finalPayment.cents : 0)),
  })),
}))

/** Removes a closed presale from the list. */
routes.post('order/presell/cancel/:id', ({ world, user, params }) => {
  const order = findOrder(world, user.uid, params.id)
  if (order.state !== CLOSED) refuse('订单当前不能取消')
  // Sets a mark and keeps the order itself, as the purchase still refers to it. The order list
  // skips marked orders.
  order.isHidden = true
  return reply('订单已取消')
})

// Simulated shops

routes.everySecond(({ world }) => {
  // Comes first, so that the loop below sees the states that the deadlines leave behind.
  applyDeadlines(world)
  const now = world.now()
  for (const order of paidOrders(world)) {
    // Counts from the last change of state, so each call of setOrderState starts the time anew.
    const secondsInState = now - order.stateChangedAt
    const isPacked = order.state === TO_SHIP && secondsInState >= PACKING_SECONDS
    // Nothing is shipped while money is still due or a refund is undecided. The waiting doesn't
    // reset the time, so the order leaves with the next run after the obstacle is gone.
    const mustWait = waitsForFinalPayment(order) || findPendingRefund(world, order)
    if (isPacked && !mustWait) {
      // A group buy isn't shipped before its team is complete. With a chance of 1 in
      // PACKING_SECONDS each second, a buyer joins about once per PACKING_SECONDS on average.
      if (countMissingBuyers(world, order.purchase)) {
        // Simulates another buyer who joins.
        if (Math.random() < 1 / PACKING_SECONDS)
          teamOf(world, order.purchase)!.uids.push(FIRST_GENERATED_UID + (now % 1000))
        // Skips the order even if the new buyer completed the team. It is shipped in the next run.
        continue
      }
      // The receiver's address is part of the purchase, not of the shop's order, so it is added
      // for the parcel. The parcel is stored before the state changes, so a shipped order from
      // here has one.
      order.parcel = sendParcel({ ...order, address: order.purchase.receiver.user_address }, now, PARCEL_STEP_SECONDS)
      setOrderState(order, SHIPPED, now)
    }
    if (order.state === SHIPPED && order.parcel && isReceiptConfirmed(world, order.parcel, secondsInState))
      setOrderState(order, TO_REVIEW, now)
  }
})
