import { randomUUID } from 'node:crypto'
import type {
  GroupOrder,
  MallOrderDetail,
  OrderConfirmResponse,
  OrderCoupon,
  OrderEntry,
  OrderLine,
  OrderMerchant,
  OrderStatusCounts,
  PaymentStart,
  PayResult,
  PresellOrder,
  PreviewShop,
  Shipment,
} from '@/api/orders'
import { startPayment } from './payments'
import { exchangeResult, exchangeShipment } from './points'
import { createRoutes, paged, refuse, reply } from './routes'
import type { Fields } from './routes'
import type { World } from './world'
import { addCartLine } from './world/cart'
import { priceCheckout } from './world/checkout'
import type { Checkout, HeldOffer, ShopPart, CheckoutChoices } from './world/checkout'
import { couponKind } from './world/coupons'
import { findExchange } from './world/exchanges'
import { isSold, productOf, shopPrice, skuOf, yuan } from './world/goods'
import { labelAnswers, merchantForm } from './world/merchantForm'
import {
  allOrders,
  cancelPurchase,
  findOrder,
  findPurchase,
  isOpen,
  isWay,
  applyDeadlines,
  lineInfo,
  markBalancePaid,
  markPaid,
  countMissingBuyers,
  setOrderState,
  ordersOf,
  placeOrder,
  pointsFor,
  purchasesOf,
  readWay,
  RECEIVE_SECONDS,
  teamOf,
  wayNames,
} from './world/orders'
import type { PayWay, Purchase, ShopOrder } from './world/orders'
import { hasArrived, sendParcel, toParcel } from './world/parcels'
import { isPhone } from './world/people'
import { countLeft, isUnderWay, mayBeRefunded, refundsOf, refundUnderWay } from './world/refunds'
import { CROWD_FROM } from './world/seed/people'
import { state } from './world/state'
import { dayText, timeText } from './world/time'
import { POINT_CENTS } from './world/wallet'

export const routes = createRoutes()

// The checkout

/** Previews by key, with the order that was created from them. */
const previews = state('previews', () => new Map<string, { uid: number, choices: CheckoutChoices, pay: number, purchase?: Purchase }>())

const numbers = (value: unknown) => (Array.isArray(value) ? value : []).map(Number).filter(Boolean)

const readChoices = ({ cart_id, address_id, takes, use_coupon, use_integral }: Fields): CheckoutChoices => ({
  cart_id: numbers(cart_id),
  address_id: Number(address_id) || 0,
  takes: numbers(takes),
  use_coupon: Object.fromEntries(Object.entries(Object(use_coupon) as Fields).map(([shop, ids]) => [shop, numbers(ids)])),
  use_integral: Boolean(use_integral),
})

const toCoupon = ({ held, coupon, checked, disabled }: HeldOffer): OrderCoupon => ({
  coupon_user_id: held.coupon_user_id,
  mer_id: coupon.mer_id,
  coupon_price: shopPrice(coupon.price),
  use_min_price: shopPrice(coupon.min_price),
  coupon_title: coupon.title,
  start_time: dayText(coupon.start_time || held.taken_at),
  end_time: dayText(coupon.end_time),
  coupon: { type: couponKind(coupon), send_type: coupon.send_type },
  checked,
  disabled,
})

function toShop(world: World, { mer_id, lines, take, isTake, coupons, goods, coupon, postage, later }: ShopPart, takesCoupons: boolean): PreviewShop {
  return {
    mer_id,
    mer_name: world.merchants.get(mer_id)!.mer_name,
    list: lines.map(line => ({
      ...lineInfo(line),
      cart_id: line.line.cart_id,
      cart_num: line.line.cart_num,
      undelivered: line.undelivered,
      allow_delivery: true,
      allow_take: line.allow_take,
    })),
    coupon: coupons.map(toCoupon),
    delivery_way: take ? ['express', 'take'] : ['express'],
    take,
    openReceipt: lines.some(({ product }) => product.is_tax_included === 1) ? 1 : 0,
    order: {
      isTake: isTake ? 1 : 0,
      allow_delivery: true,
      allow_take: lines.every(({ allow_take }) => allow_take),
      enabledCoupon: takesCoupons,
      useCouponIds: coupons.filter(({ checked }) => checked).map(({ held }) => held.coupon_user_id),
      coupon_price: yuan(coupon),
      postage_price: yuan(postage),
      total_num: lines.reduce((sum, { line }) => sum + line.cart_num, 0),
      pay_price: yuan(goods - coupon + (later ? 0 : postage)),
    },
  }
}

function toPreview(world: World, key: string, checkout: Checkout): OrderConfirmResponse {
  const { order_type, order_model, status, shops, coupons, points, usesPoints } = checkout
  const takesCoupons = order_type !== 4
  const pointCents = usesPoints ? points * POINT_CENTS : 0
  return {
    key,
    status,
    order_type,
    order_model,
    allow_address: !order_model && shops.some(({ isTake }) => !isTake),
    order: shops.map(shop => toShop(world, shop, takesCoupons)),
    platformCoupon: coupons.map(toCoupon),
    enabledPlatformCoupon: takesCoupons,
    total_platform_coupon_price: yuan(checkout.platformCoupon),
    total_price: yuan(checkout.list),
    order_price: yuan(checkout.pay),
    order_total_postage: yuan(checkout.postage),
    order_coupon_price: yuan(checkout.shopCoupon),
    order_svip_discount: yuan(checkout.member),
    total_coupon: yuan(checkout.shopCoupon + checkout.platformCoupon + checkout.member + pointCents),
    openIntegral: points > 0,
    useIntegral: usesPoints,
    order_total_integral: usesPoints ? points : 0,
    order_total_integral_price: yuan(pointCents),
    ...merchantForm(checkout),
  }
}

routes.post<OrderConfirmResponse>('order/confirm', ({ world, user, body }) => {
  const choices = readChoices(body)
  const checkout = priceCheckout(world, user.uid, choices)
  const key = randomUUID()
  previews.of(world).set(key, { uid: user.uid, choices, pay: checkout.pay })
  return toPreview(world, key, checkout)
})

/** Idempotent: creates one order per preview. Refuses the order if its price has changed. */
routes.post<PaymentStart>('v2/order/create', ({ world, user, body }) => {
  const preview = previews.of(world).get(String(body.key))
  if (preview?.uid !== user.uid) refuse('订单信息已过期，请重新确认')
  if (!preview.purchase) {
    const checkout = priceCheckout(world, user.uid, preview.choices)
    if (checkout.pay !== preview.pay || (Number(body.address_id) || 0) !== preview.choices.address_id) refuse('价格有变化，请重新确认订单')
    if (checkout.status === 'noAddress') refuse('请选择收货地址')
    if (checkout.status !== 'finish') refuse('收货地址不在配送区域')
    const { real_name = '', phone = '' } = Object(body.post) as Record<string, string>
    const isTaken = checkout.shops.some(({ isTake }) => isTake)
    const contact = { real_name, phone: Buffer.from(phone, 'base64').toString() }
    if (isTaken && !(real_name && isPhone(contact.phone))) refuse('请填写收货人姓名和电话')
    preview.purchase = placeOrder(world, user.uid, checkout, {
      mark: body.mark,
      extend: merchantForm(checkout) ? labelAnswers(body.extend) : {},
      receipts: body.receipt_data,
      ...isTaken && { contact },
    })
    if (isWay(body.pay_type)) preview.purchase.way = body.pay_type
  }
  const { group_order_id, paid_at } = preview.purchase
  return { order_id: group_order_id, paid: paid_at ? 1 : 0, pay_type: String(body.pay_type) }
})

// Payments

/** Finds the amount due: a whole checkout, or the balance of a presale. */
function findAmountDue(world: World, uid: number, id: string, part: unknown) {
  if (Number(part) === 1) {
    const order = findOrder(world, uid, id)
    const { cents = 0, paid_at } = order.balance ?? {}
    return { purchase: order.purchase, cents, isPaid: paid_at !== undefined, mark: (way: PayWay) => markBalancePaid(world, order, way) }
  }
  const purchase = findPurchase(world, uid, id)
  return { purchase, cents: purchase.pay, isPaid: purchase.paid_at !== undefined, mark: (way: PayWay) => markPaid(world, purchase, way) }
}

routes.post<PaymentStart>('order/pay/:id', ({ world, user, params, body }) => {
  const way = readWay(body.pay_type)
  const { purchase, cents, isPaid, mark } = findAmountDue(world, user.uid, params.id!, body.order_type)
  if (purchase.cancelled) refuse('订单已取消，请重新下单')
  if (!purchase.paid_at) purchase.way = way
  return startPayment(world, Number(params.id), way, { uid: user.uid, cents, isPaid, onPaid: () => mark(way) })
})

export const wayNumbers: Record<PayWay, number> = { wechat: 1, alipay: 4, balance: 0 }

routes.get<PayResult>('order/pay-result/:id', ({ world, user, params, query }) => {
  const exchange = findExchange(world, user.uid, params.id)
  if (exchange) return exchangeResult(exchange)
  const { purchase, cents, isPaid } = findAmountDue(world, user.uid, params.id!, query.order_type)
  const { group_order_sn, created_at, way = 'balance', order_type, activity_id, given } = purchase
  return {
    paid: isPaid ? 1 : 0,
    group_order_sn,
    create_time: timeText(created_at),
    pay_type: wayNumbers[way],
    integral: 0,
    pay_price: yuan(cents),
    give_integral: isPaid ? pointsFor(purchase) : 0,
    activity_type: order_type,
    activity_id,
    couponList: given.map(({ price, title, min_price, start_time, end_time }) => ({
      coupon_price: shopPrice(price),
      title,
      use_min_price: shopPrice(min_price),
      ...start_time
        ? { coupon_type: 1, use_start_time: dayText(start_time), use_end_time: dayText(end_time) }
        : { coupon_type: 0, coupon_time: Math.ceil((end_time - world.now()) / 86400) },
    })),
  }
})

// Orders

export function toMerchant(world: World, mer_id: number): OrderMerchant {
  const { mer_name, staff } = world.merchants.get(mer_id)!
  // Shops without customer service agents are reached by phone.
  return { mer_id, mer_name, services_type: mer_id === 1 || staff.length ? 0 : 1, service_phone: mer_id === 8 ? '' : '400-820-6868' }
}

const toLines = (world: World, order: ShopOrder): OrderLine[] => order.lines.map(line => ({
  order_product_id: line.order_product_id,
  product_id: line.product_id,
  product_num: line.count,
  refund_num: mayBeRefunded(order) ? countLeft(world, line) : 0,
  is_reply: line.reviewed ? 1 : 0,
  cart_info: line.info,
}))

function toPresale(world: World, { balance, state }: ShopOrder): PresellOrder | undefined {
  if (!balance) return undefined
  const now = world.now()
  const isOver = state === 5 || (now >= balance.until && !balance.paid_at)
  const hasBegun = now >= balance.from ? 1 : 0
  return {
    activeStatus: isOver ? 2 : hasBegun,
    pay_price: yuan(balance.cents),
    paid: balance.paid_at ? 1 : 0,
    final_start_time: timeText(balance.from),
    final_end_time: timeText(balance.until),
  }
}

const countOf = (orders: ShopOrder[]) => orders.reduce((sum, { lines }) => sum + lines.reduce((all, { count }) => all + count, 0), 0)

const countReturned = (world: World, order: ShopOrder) =>
  refundsOf(world, order.purchase.uid).reduce((sum, refund) => sum + (refund.order === order && refund.state === 3 ? refund.items.reduce((all, { count }) => all + count, 0) : 0), 0)

const toEntry = (world: World, order: ShopOrder): OrderEntry => ({
  order_id: order.order_id,
  status: order.state,
  mer_id: order.mer_id,
  merchant: toMerchant(world, order.mer_id),
  mer_count: 1,
  activity_type: order.purchase.order_type,
  pay_price: yuan(order.pay),
  total_num: countOf([order]),
  refunded_num: countReturned(world, order),
  refunded_price: yuan(order.returned),
  orderProduct: toLines(world, order),
  presellOrder: toPresale(world, order),
  has_parcel: order.parcel !== undefined,
  refunding: refundUnderWay(world, order)?.refund_order_id ?? 0,
})

/** An unpaid checkout is a single entry, even with several shops. */
const toOpenEntry = (world: World, purchase: Purchase): OrderEntry => ({
  ...toEntry(world, purchase.orders[0]!),
  order_id: purchase.group_order_id,
  status: 0,
  mer_count: purchase.orders.length,
  pay_price: yuan(purchase.pay),
  total_num: countOf(purchase.orders),
  orderProduct: purchase.orders.flatMap(order => toLines(world, order)),
})

const waitsForBalance = ({ state, balance }: ShopOrder) => state === 1 && balance !== undefined && !balance.paid_at
const owesBalance = (world: World, order: ShopOrder) => waitsForBalance(order) && order.balance!.from <= world.now()

routes.get<{ list: OrderEntry[] }>('order/list', ({ world, user, query }) => {
  const status = Number(query.status ?? -1)
  const words = (query.keyword ?? '').trim().toLowerCase()
  const found = purchasesOf(world, user.uid).flatMap((purchase): { numbers: string[], entry: OrderEntry }[] => {
    const { group_order_sn } = purchase
    if (isOpen(purchase)) return status === 0 || status === -1 ? [{ numbers: [group_order_sn], entry: toOpenEntry(world, purchase) }] : []
    return purchase.orders.filter((order) => {
      if (order.isHidden) return false
      if (status === 0) return owesBalance(world, order)
      return status === -1 || (order.state === status && !waitsForBalance(order))
    }).map(order => ({ numbers: [group_order_sn, order.order_sn], entry: toEntry(world, order) }))
  })
  const matching = found.filter(({ numbers, entry: { merchant, orderProduct, order_id } }) => !words
    || [...numbers, String(order_id)].some(number => number.toLowerCase() === words)
    || [merchant.mer_name, ...orderProduct.map(({ cart_info }) => cart_info.product.store_name)].some(name => name.toLowerCase().includes(words)))
    .map(({ entry }) => entry)
  return { list: paged(matching, query).list }
})

routes.get<OrderStatusCounts>('order/counts', ({ world, user }) => countOrders(world, user.uid))

export function countOrders(world: World, uid: number): OrderStatusCounts {
  const orders = ordersOf(world, uid)
  const count = (status: number) => orders.filter(order => order.state === status && !waitsForBalance(order)).length
  return {
    noPay: purchasesOf(world, uid).filter(isOpen).length + orders.filter(order => owesBalance(world, order)).length,
    noPostage: count(1),
    noDeliver: count(2),
    noComment: count(3),
    refund: refundsOf(world, uid).filter(isUnderWay).length,
  }
}

routes.get<Omit<GroupOrder, 'orderList'>>('order/group/:id', ({ world, user, params }) => {
  const purchase = findPurchase(world, user.uid, params.id)
  if (purchase.cancelled) refuse('订单已取消')
  const { orders, group_order_id } = purchase
  const sum = (amount: (order: ShopOrder) => number) => orders.reduce((total, order) => total + amount(order), 0)
  const shops = orders.map(order => ({
    merchant: toMerchant(world, order.mer_id),
    mer_id: order.mer_id,
    activity_type: purchase.order_type,
    order_type: purchase.order_model,
    order_extend: purchase.extend,
    receipt_title: purchase.receipts[order.mer_id]?.receipt_title,
    pay_price: yuan(order.pay),
    presellOrder: toPresale(world, order),
    orderProduct: toLines(world, order),
  }))
  const { merchant: storeInfo, orderProduct: order_product, ...only } = shops[0]!
  const several = group_order_id % 2 ? { order_list: shops } : { orderList: shops }
  return {
    group_order_id,
    group_order_sn: purchase.group_order_sn,
    paid: purchase.paid_at ? 1 : 0,
    create_time: timeText(purchase.created_at),
    cancel_time: timeText(purchase.cancel_at),
    ...purchase.receiver,
    total_price: yuan(sum(({ goods }) => goods)),
    pay_postage: yuan(purchase.orders.some(({ balance }) => balance) ? 0 : sum(({ postage }) => postage)),
    coupon_price: yuan(sum(({ coupon }) => coupon)),
    integral: purchase.points,
    integral_price: yuan(sum(({ points }) => points)),
    // The real server returns a single shop in this form.
    ...shops.length === 1 ? { ...only, storeInfo, order_product } : several,
    pay_price: yuan(purchase.pay),
  }
})

routes.post('order/group/cancel/:id', ({ world, user, params }) => {
  const purchase = findPurchase(world, user.uid, params.id)
  if (purchase.paid_at) refuse('订单已支付，不能取消')
  cancelPurchase(world, purchase)
  return reply('订单已取消')
})

routes.get<MallOrderDetail>('order/detail/:id', ({ world, user, params }) => {
  // Unpaid orders have the id of their checkout.
  const open = purchasesOf(world, user.uid).find(one => isOpen(one) && one.group_order_id === Number(params.id))
  const order = open?.orders[0] ?? findOrder(world, user.uid, params.id)
  const { purchase } = order
  return {
    ...open ? toOpenEntry(world, open) : toEntry(world, order),
    order_sn: open ? open.group_order_sn : order.order_sn,
    create_time: timeText(purchase.created_at),
    paid: purchase.paid_at ? 1 : 0,
    pay_way: purchase.paid_at ? wayNames[purchase.way!] : '',
    ...purchase.receiver,
    total_price: yuan(order.goods),
    pay_postage: yuan(order.balance && !order.balance.paid_at ? 0 : order.postage),
    coupon_price: yuan(order.coupon),
    integral: order.points / POINT_CENTS,
    integral_price: yuan(order.points),
    mark: order.mark,
    order_extend: purchase.extend,
    receipt_title: purchase.receipts[order.mer_id]?.receipt_title,
    auto_receive_time: order.state === 2 ? order.since + RECEIVE_SECONDS : 0,
    parcel: order.parcel && toParcel(world, order.parcel),
    take: order.take,
    order_model: purchase.order_model,
    group_missing: order.state === 1 ? countMissingBuyers(world, purchase) : 0,
  }
})

routes.post('order/receive/:id', ({ world, user, params }) => {
  const order = findOrder(world, user.uid, params.id)
  if (order.state < 2 || order.state === 5) refuse('订单当前不能确认收货')
  if (order.state === 2) setOrderState(order, 3, world.now())
  return reply('已确认收货')
})

routes.post<{ cart_id: number[] }>('order/again/:id', ({ world, user, params }) => {
  const { lines } = findOrder(world, user.uid, params.id)
  const cartLines = lines.map(({ product_id, unique, count, info }) => {
    const product = productOf(world, product_id)
    const sku = skuOf(product, unique)
    if (!product || !sku || !isSold(world, product)) refuse(`“${info.product.store_name}”已下架`)
    if (!sku.stock) refuse(`“${product.store_name}”已售罄`)
    return { uid: user.uid, product_id, unique, cart_num: Math.min(count, sku.stock), is_new: 1 as const }
  })
  return { cart_id: cartLines.map(line => addCartLine(world, line).cart_id) }
})

routes.get<Shipment>('order/logistics/:id', ({ world, user, params }) => {
  const exchange = findExchange(world, user.uid, params.id)
  if (exchange) return exchangeShipment(world, exchange)
  const { parcel, lines: [first], purchase } = findOrder(world, user.uid, params.id)
  const { delivery_name, delivery_id, events } = parcel ? toParcel(world, parcel) : refuse('商家还没有发货')
  return {
    orderInfo: { delivery_name, delivery_id, activity_type: purchase.order_type },
    product: { product_price: first!.info.productPresellAttr?.presell_price ?? first!.info.productAttr.price, product_num: first!.count, cart_info: first!.info },
    expressList: events,
  }
})

// Presales

routes.get<{ list: OrderEntry[] }>('order/presell/list', ({ world, user, query }) => ({
  list: paged(ordersOf(world, user.uid).filter(({ purchase }) => purchase.order_type === 2), query).list.map(order => ({
    ...toEntry(world, order),
    // For a presale with a deposit, only the deposit.
    pay_price: yuan(order.pay - (order.balance?.paid_at ? order.balance.cents : 0)),
  })),
}))

routes.post('order/presell/cancel/:id', ({ world, user, params }) => {
  const order = findOrder(world, user.uid, params.id)
  if (order.state !== 5) refuse('订单当前不能取消')
  order.isHidden = true
  return reply('订单已取消')
})

// Simulated shops

const PACKING_SECONDS = 15
const PARCEL_STEP_SECONDS = 12

routes.everySecond(({ world }) => {
  applyDeadlines(world)
  const now = world.now()
  for (const order of allOrders(world)) {
    const waiting = now - order.since
    // Shops don't ship during a refund.
    if (order.state === 1 && !waitsForBalance(order) && !refundUnderWay(world, order) && waiting >= PACKING_SECONDS) {
      if (countMissingBuyers(world, order.purchase)) {
        // Simulates another buyer who joins.
        if (Math.random() < 1 / PACKING_SECONDS) teamOf(world, order.purchase)!.uids.push(CROWD_FROM + now % 1000)
        continue
      }
      order.parcel = sendParcel({ ...order, to: order.purchase.receiver.user_address }, now, PARCEL_STEP_SECONDS)
      setOrderState(order, 2, now)
    } else if (order.state === 2 && order.parcel && hasArrived(world, order.parcel) && waiting >= PARCEL_STEP_SECONDS * 20 && waiting < 86400) setOrderState(order, 3, now)
  }
})
