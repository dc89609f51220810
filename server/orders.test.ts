/*
 * Runs a real server for each test and drives it over HTTP as one signed-in user, while reading
 * and changing the server's world directly in the same process. Most flows preview an order,
 * create it with the key of the preview, pay it and then refund it. The wallet, stock and coupons
 * are compared before and after. Time passes by moving the server's clock, so deadlines of days
 * are reached at once.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { OrderConfirmResponse } from '@/api/orders'
import { createTestClient } from './createTestClient'
import { startServer } from './index'
import type { LocalServer } from './index'
import { addCartLine, cartOf } from './world/cart'
import { distributeAmount } from './world/checkout'
import { couponsOf } from './world/coupons'
import { goodsOf, productOf } from './world/goods'
import type { Product } from './world/goods'
import { CLOSED, TO_SHIP } from './world/orders'
import { decideRefund, findRefund, REFUND_ONLY } from './world/refunds'
import { walletOf } from './world/wallet'

let server: LocalServer
/**
 * The helpers read this variable at each call. A test that moves the clock past the end of the
 * login assigns a new token, and later calls use it.
 */
let token: string
beforeEach(async () => {
  server = await startServer({ quiet: true })
  token = server.world.signIn(server.world.person('何以川')).token
})
afterEach(() => server.close())

/**
 * The body decides the method, so a POST without data needs an empty object, as for cancelling a
 * refund.
 */
const call = (path: string, body?: object) => createTestClient(server, token)(body ? 'POST' : 'GET', path, body)

/**
 * In the seed data, 何以川 has the id 7, and a cart with two graphics cards (line 11) and eight memory modules (line
 * 12).
 */
const previewOrder = async (more: object = {}): Promise<OrderConfirmResponse> =>
  (await call('order/confirm', { cart_id: ['11', '12'], address_id: 5, ...more })).data

/**
 * The key links the order to its preview. The fields in `more` come last and replace the defaults,
 * such as the payment method.
 */
const createOrder = (preview: OrderConfirmResponse, more: object = {}) =>
  call('v2/order/create', { address_id: 5, pay_type: 'balance', key: preview.key, ...more })

/** Two pieces of the product's first variant, which go to the checkout and not into the cart. */
const buyDirectly = ({ product_id, skus }: Product, more: { team_id?: number } = {}) =>
  addCartLine(server.world, { uid: 7, product_id, unique: skus[0]!.unique, cart_num: 2, is_new: 1, ...more })

/**
 * Takes the first entry, which is enough because the user has no other order to ship: the test of
 * repeated payments ends with a count of 0.
 */
const getOrderToShip = async () => (await call(`order/list?status=${TO_SHIP}`)).data.list[0]

/** Returns the id of the refund. Without `refund_num`, it is for all remaining pieces of the line. */
async function requestRefund(orderId: number, lineId: number, refund_price: unknown, refund_num?: number) {
  const request = { refund_type: REFUND_ONLY, refund_message: '其他' }
  const { data } = await call(`refund/create/${orderId}`, {
    ...request,
    order_product_id: [lineId],
    refund_num,
    refund_price,
  })
  return data.refund_order_id
}

test('creates one order per preview at the shown price; cancelling returns stock, coupon and points', async () => {
  const { world } = server
  const card = productOf(world, 1)!
  // Remembered as a number before the order, because the SKU object itself changes.
  const stock = card.skus[0]!.stock
  // Coupon 31 for shop 3, worth 300 yuan; all of the user's 640 points.
  const preview = await previewOrder({ use_coupon: { 3: [31] }, use_integral: true })
  // 会员专享券 is only for paying members, and 何以川 isn't one.
  expect(preview).toMatchObject({
    status: 'finish',
    order_coupon_price: '300.00',
    order_total_integral: 640,
    platformCoupon: [{ coupon_title: '会员专享券', disabled: true }],
  })
  // The awaits run one after the other, so the second request arrives when the order of the first
  // already exists. It has to return that same order.
  const [first, again] = [await createOrder(preview), await createOrder(preview)]
  expect(first.data).toEqual(again.data)
  expect(cartOf(world, 7).map(({ cart_id }) => cart_id)).toEqual([13, 14, 15]) // without the ordered lines
  // Reads the current values at each call, so the same function serves before and after the
  // cancellation.
  const getUsedResources = () => ({
    stock: card.skus[0]!.stock,
    coupon: couponsOf(world).userCoupons[0]!.used,
    points: walletOf(world, 7).points,
  })
  // The order takes its resources when it is created, before any payment.
  expect(getUsedResources()).toEqual({ stock: stock - 2, coupon: true, points: 0 })

  const { pay_price, group_order_sn } = (await call(`order/group/${first.data.order_id}`)).data
  expect(pay_price).toBe(preview.order_price)
  // The list finds a purchase number only if it matches completely.
  expect((await call(`order/list?keyword=${group_order_sn}`)).data.list).toMatchObject([
    { order_id: first.data.order_id },
  ])
  server.moveClock(31 * 60) // unpaid orders are cancelled after 30 minutes
  expect(await call(`order/pay/${first.data.order_id}`, { pay_type: 'wechat' })).toMatchObject({
    status: 400,
    message: '订单已取消，请重新下单',
  })
  // An unpaid order of the seed data has expired, too. It returns two more cards.
  expect(getUsedResources()).toEqual({ stock: stock + 2, coupon: false, points: 640 })
  // After the cancellation, the checkout is listed as separate shop orders with their own ids. The
  // id for the detail page therefore comes from the list and not from the creation.
  const [expiredOrder] = (await call('order/list?status=-1')).data.list // -1: all orders, newest first
  expect((await call(`order/detail/${expiredOrder.order_id}`)).data).toMatchObject({ status: CLOSED, paid: 0 })
})

test('refuses an order if its price has changed or the address is missing, and keeps the cart', async () => {
  const preview = await previewOrder()
  // Changes the price between preview and creation, so that the total the user saw is outdated.
  productOf(server.world, 1)!.skus[0]!.price += 100
  expect(await createOrder(preview)).toMatchObject({ status: 400, message: '价格有变化，请重新确认订单' })
  // This preview already has the new price, which leaves the address as the only reason to refuse.
  expect(await createOrder(await previewOrder({ address_id: 0 }), { address_id: 0 })).toMatchObject({
    message: '请选择收货地址',
  })
  expect(cartOf(server.world, 7)).toHaveLength(5)
})

test('a pickup order needs the name and phone number of who comes, and stores no address', async () => {
  const preview = await previewOrder({ cart_id: ['13'], takes: [5] }) // shop 5 has a pickup place
  // The phone number is sent in base64. The second mistake below sends the plain digits, which
  // have to be refused like a missing name.
  const post = { real_name: '顾南', phone: Buffer.from('13705713316').toString('base64') }
  for (const mistake of [{ real_name: '' }, { phone: '13705713316' }]) {
    expect(await createOrder(preview, { post: { ...post, ...mistake } })).toMatchObject({
      message: '请填写收货人姓名和电话',
    })
  }
  // Uses the same preview as the refused attempts, so a refusal must not use up its key.
  const { order_id } = (await createOrder(preview, { post })).data
  expect((await call(`order/group/${order_id}`)).data).toMatchObject({
    real_name: '顾南',
    user_phone: '13705713316',
    user_address: '',
  })
})

test('a repeated payment takes the balance once, and refunds return it exactly', async () => {
  const { world } = server
  const wallet = walletOf(world, 7)
  // In cents, so 100,000 yuan, enough for the whole order.
  wallet.money = 10_000_000
  const preview = await previewOrder({ use_coupon: { 3: [31] } })
  const { order_id } = (await createOrder(preview)).data
  const getBalances = () => ({
    money: wallet.money,
    points: wallet.points,
    coupons: couponsOf(world).userCoupons.length,
  })
  // Taken after the order was created, when coupon 31 is already used. The differences below come
  // from the payment and the refunds alone.
  const balancesBefore = getBalances()
  // Both calls report the order as paid. That the money was taken once shows in the balance below.
  for (const _ of [1, 2]) expect((await call(`order/pay/${order_id}`, { pay_type: 'balance' })).data.paid).toBe(1)
  const balancesAfter = getBalances()
  // The purchase earns points and coupons. The refunds below take them back.
  expect(balancesAfter.money).toBe(balancesBefore.money - Number(preview.order_price) * 100)
  expect(balancesAfter.points).toBeGreaterThan(balancesBefore.points)
  expect(balancesAfter.coupons).toBeGreaterThan(balancesBefore.coupons)

  const order = await getOrderToShip()
  const [cards, memory] = order.orderProduct
  /** Requests a refund, which the shop grants. Without `refund_num`, it is for all remaining pieces of the line. */
  const refundLine = async (id: number, refund_num?: number) => {
    // The offer lists prices by number of pieces, starting with one piece at index 0. A refund of
    // 1 piece reads refund_prices[0]; without a number, the price for all remaining pieces is
    // used.
    const { refund_price, productData } = (await call(`refund/offer/${order.order_id}?order_product_id=${id}`)).data
    const price = refund_num ? productData.product[0].refund_prices[refund_num - 1] : refund_price
    decideRefund(world, findRefund(world, 7, await requestRefund(order.order_id, id, price, refund_num)))
  }
  // One of the two cards. The points may fall only in part here, as the other card and the memory
  // modules still count.
  await refundLine(cards.order_product_id, 1)
  expect(wallet.points).toBeLessThan(balancesAfter.points)
  expect(wallet.points).toBeGreaterThan(balancesBefore.points)
  await refundLine(cards.order_product_id)
  expect((await call('order/counts')).data.noPostage).toBe(1) // the memory modules are still to be shipped
  await refundLine(memory.order_product_id)
  // Compares all three balances exactly, so a cent or point lost by rounding in one of the three
  // partial refunds would show.
  expect(getBalances()).toEqual(balancesBefore)
  expect((await call('order/counts')).data.noPostage).toBe(0)
})

test('refunds freight once after a cancelled refund request, and returns points with the last piece', async () => {
  const { world } = server
  const wallet = walletOf(world, 7)
  wallet.money = 100_000_000
  // Remembered before the preview uses points. At the end, the used points must be back and the
  // earned ones gone.
  const { points } = wallet
  // A product with freight, of which each piece earns points.
  const product = [...goodsOf(world).products.values()].find(
    ({ postage, activity, skus: [sku] }) => postage && !activity && sku!.price > 20_000 && sku!.stock > 1,
  )!
  // Two pieces, hence the search for a stock above 1.
  const { cart_id } = buyDirectly(product)
  const preview = await previewOrder({ cart_id: [cart_id], use_integral: true })
  const usedPoints = preview.order_total_integral
  expect(usedPoints).toBeGreaterThan(0)
  const { order_id } = (await createOrder(preview)).data
  await call(`order/pay/${order_id}`, { pay_type: 'balance' })

  const order = await getOrderToShip()
  const lineId = order.orderProduct[0].order_product_id
  const requestOnePiece = async () => {
    const { productData } = (await call(`refund/offer/${order.order_id}?order_product_id=${lineId}`)).data
    return requestRefund(order.order_id, lineId, productData.product[0].refund_prices[0], 1)
  }
  // Together, the two requests cover both pieces, so the second is for the last piece while the
  // first is still open.
  const [first, second] = [await requestOnePiece(), await requestOnePiece()]
  // Frees the first piece again. The empty object makes this a POST.
  await call(`refund/cancel/${first}`, {})
  // The array is complete before the loop starts. The new request is therefore made while the
  // second is still open, and it is granted first, although it was made last.
  for (const id of [await requestOnePiece(), second]) decideRefund(world, findRefund(world, 7, id))
  // Freight that is refunded twice would give more than the starting balance, and freight that is
  // forgotten would give less.
  expect(wallet).toMatchObject({ money: 100_000_000, points })
})

test('an expired group buy returns the whole price, and a refund that the shop grants later adds nothing', async () => {
  const { world } = server
  const wallet = walletOf(world, 7)
  wallet.money = 100_000_000
  const product = [...goodsOf(world).products.values()].find(({ activity }) => activity?.groupBuy)!
  const { cart_id } = buyDirectly(product, { team_id: 0 /* the buyer starts a team */ })
  const { order_id } = (await createOrder(await previewOrder({ cart_id: [cart_id] }))).data
  await call(`order/pay/${order_id}`, { pay_type: 'balance' })
  expect(wallet.money).toBeLessThan(100_000_000)
  const order = await getOrderToShip()
  // Stays open while the group buy runs out, so that two refunds compete for the same money.
  const refundId = await requestRefund(order.order_id, order.orderProduct[0].order_product_id, 100, 1)
  server.moveClock(30 * 86400) // the group buy ends without enough members, and the login expires
  token = world.signIn(world.person('何以川')).token
  // The expiry refunds both pieces without a request, and the open request no longer counts as
  // pending.
  expect((await call(`order/detail/${order.order_id}`)).data).toMatchObject({
    status: CLOSED,
    refunding: 0,
    refunded_num: 2,
  })
  // The whole price is already back, so granting the old request must leave the balance as it is.
  decideRefund(world, findRefund(world, 7, refundId))
  expect(wallet.money).toBe(100_000_000)
})

test('refunds deposit and final payment of a presale by their own payment methods', async () => {
  const { world } = server
  const wallet = walletOf(world, 7)
  wallet.money = 100_000_000
  const DEPOSIT_FIRST = 2
  const product = [...goodsOf(world).products.values()].find(
    ({ activity }) => activity?.presale?.presell_type === DEPOSIT_FIRST,
  )!
  const { cart_id } = buyDirectly(product)
  // The deposit is paid by WeChat and the final payment from the balance, so the wallet shows
  // which part a refund returns to it.
  const { order_id } = (await createOrder(await previewOrder({ cart_id: [cart_id] }), { pay_type: 'wechat' })).data
  const { pay_config } = (await call(`order/pay/${order_id}`, { pay_type: 'wechat' })).data
  // Starting a WeChat payment doesn't complete it. This call does, with the data that the start
  // returned.
  await call('dev/pay', { orderInfo: pay_config })

  const [presaleOrder] = (await call('order/presell/list')).data.list
  // Two pieces at 268000 yuan, with a deposit of 10 %.
  expect(presaleOrder).toMatchObject({ pay_price: '53600.00', presellOrder: { pay_price: '482400.00', paid: 0 } })
  server.moveClock(8 * 86400) // the final payment is due, and the login has expired
  token = world.signIn(world.person('何以川')).token
  await call(`order/pay/${presaleOrder.order_id}`, { pay_type: 'balance', order_type: 1 }) // 1: the final payment
  // 482,400 yuan in cents. The deposit never touched the wallet.
  expect(wallet.money).toBe(100_000_000 - 48_240_000)

  const { refund_order_id } = (await call(`refund/return/${presaleOrder.order_id}`, { refund_reason_wap: '其他' })).data
  decideRefund(world, findRefund(world, 7, refund_order_id))
  // The wallet gets back exactly the final payment. With the deposit of 53,600 yuan on top, it
  // would hold more than at the start.
  expect(wallet.money).toBe(100_000_000)
})

test('distributes an amount without losing a cent', () => {
  // Exact shares would be 33.33 each. Rounding the running totals to 33, 67 and 100 gives the
  // middle share the extra cent.
  expect(distributeAmount(100, [1, 1, 1])).toEqual([33, 34, 33])
  // The exact shares are about 25,720.8 and 2,279.2, so both need rounding. Only their sum matters
  // here.
  expect(distributeAmount(28_000, [5_304_000, 470_000]).reduce((sum, share) => sum + share)).toBe(28_000)
  // With weights that add up to 0, a plain division would give NaN.
  expect(distributeAmount(0, [0, 0])).toEqual([0, 0])
})
