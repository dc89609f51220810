/*
 * Tests points exchanges, check-ins, payouts and promoter commission on a running server. Some
 * steps go through the API as the signed-in user, others call the world's functions directly. Both
 * act on the same world, so the tests can compare wallets, stock and ledgers after each step.
 * Deadlines are reached by moving the server's clock.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { createTestClient } from './createTestClient'
import { startServer } from './index'
import type { LocalServer } from './index'
import { addCartLine } from './world/cart'
import { priceCheckout } from './world/checkout'
import { pointsGoods } from './world/exchanges'
import { goodsOf } from './world/goods'
import { markPaid, refundPayment, placeOrder } from './world/orders'
import { ledgerOf, walletOf } from './world/wallet'

let server: LocalServer
let token: string
// Each test gets a server of its own, so points, stock and commission changed in one test don't
// affect the next.
beforeEach(async () => {
  server = await startServer({ quiet: true })
  token = server.world.signIn(server.world.person('何以川')).token
})
afterEach(() => server.close())

/**
 * The presence of a body selects POST, so a POST without content has to pass `{}`.
 */
const call = (path: string, body?: object) => createTestClient(server, token)(body ? 'POST' : 'GET', path, body)

// In the seed data, 何以川 has the id 7, 640 points, a balance of 86050 cents, and a commission of 32680 cents.

const previewExchange = async (product_id: number, unique: string, address_id = 5) =>
  (await call('points/order/check', { product_id, unique, cart_num: 1, address_id })).data

test("takes points once per order, and returns them when the order isn't paid in time", async () => {
  const wallet = walletOf(server.world, 7)
  // The 640 points of the seed data wouldn't be enough for the keyboard.
  wallet.points = 3000
  const keyboard = pointsGoods.of(server.world)[0]!.skus[0]!
  const { key } = await previewExchange(301, '30101')
  // Both calls send the same `key`, so the second has to return the first order instead of
  // creating another.
  const [first, again] = [
    await call('points/order/create', { key, pay_type: 'balance' }),
    await call('points/order/create', { key, pay_type: 'balance' }),
  ]
  expect(first.data).toEqual(again.data)
  // The keyboard costs 2800 points.
  expect({ points: wallet.points, stock: keyboard.stock }).toEqual({ points: 200, stock: 127 })

  // One minute past the limit, payment is refused, and the 2800 points and the piece of stock are
  // back. The balance is still at its initial value, so nothing was charged.
  server.moveClock(31 * 60) // an order has to be paid within 30 minutes
  expect((await call(`points/order/pay/${first.data.order_id}`, { pay_type: 'balance' })).status).toBe(400)
  expect({ ...wallet, stock: keyboard.stock }).toMatchObject({ points: 3000, money: 86_050, stock: 128 })
})

test('refuses exchanges without stock, points or address', async () => {
  const createExchange = async (...goods: Parameters<typeof previewExchange>) =>
    (await call('points/order/create', { key: (await previewExchange(...goods)).key })).message
  expect(await createExchange(303, '30301')).toBe('商品已兑完')
  expect(await createExchange(302, '30201')).toBe('积分不足')
  expect(await createExchange(309, '30901', 0)).toBe('请选择收货地址')
  // None of the three refused exchanges may have taken points.
  expect(walletOf(server.world, 7).points).toBe(640)
})

test('counts one check-in per day, and pays out commission once per request', async () => {
  const wallet = walletOf(server.world, 7)
  // Only the first reply is kept: the second check-in must not add points, whatever it answers.
  const [first] = [await call('user/sign', {}), await call('user/sign', {})]
  expect(wallet.points).toBe(640 + first.data.number)

  // 3: to the balance in the app.
  const payout = { extract_type: 3, extract_price: '100.10', operation_id: 'one' }
  for (const _ of [1, 2]) expect((await call('user/extract', payout)).status).toBe(200)
  expect(wallet.commission).toBe(32_680 - 10_010)
  // After one payout of 10010 cents, 22670 are left, too few for 30000. The initial 32680 would
  // have been enough, so this also shows that the first payout was really deducted.
  expect((await call('user/extract', { ...payout, extract_price: '300', operation_id: 'two' })).message).toBe(
    '可用的佣金不足',
  )
})

test('buying a gift bag makes the buyer a promoter, who earns commission on the orders of referred users except refunded amounts', async () => {
  const { world } = server
  const [newcomer, friend] = [world.person('程小满'), world.person('何以川')]
  friend.referrer = newcomer.uid
  // Takes the whole path from the cart line through the checkout to a paid order, always with two
  // pieces of the first variant.
  const buyProduct = (uid: number, name: string) => {
    const product = [...goodsOf(world).products.values()].find(({ store_name }) => store_name.startsWith(name))!
    const { product_id, skus } = product
    // 1: goes to the checkout, not into the cart.
    const { cart_id } = addCartLine(world, { uid, product_id, unique: skus[0]!.unique, cart_num: 2, is_new: 1 })
    const choices = { cart_id: [cart_id], address_id: 5, pickupShopIds: [], use_coupon: {}, use_integral: false }
    const purchase = placeOrder(world, uid, priceCheckout(world, uid, choices), {})
    markPaid(world, purchase, 'wechat')
    return purchase
  }
  /** Newest first. */
  const getCommissions = () => ledgerOf(world, newcomer.uid, 'commission').map(({ amount }) => amount)

  buyProduct(friend.uid, 'RTX 4090 24G 涡轮')
  // The referral is already set, but the newcomer isn't a promoter yet. This order doesn't earn
  // commission later either, as the list below has only two entries.
  expect(getCommissions()).toEqual([])
  buyProduct(newcomer.uid, '装机工具礼包') // a gift bag, so the newcomer becomes a promoter
  const order = buyProduct(friend.uid, 'RTX 4090 24G 涡轮').orders[0]!
  buyProduct(friend.uid, 'RTX 4090 24G 涡轮')
  expect(getCommissions()).toEqual([52_000, 52_000]) // 260 yuan for each of two pieces
  refundPayment(world, order, Math.round(order.pay / 4))
  // Refunding a quarter of the payment takes back a quarter of the commission: 52000 - 13000 =
  // 39000. The refunded order is the older one, so it comes second.
  expect(getCommissions()).toEqual([52_000, 39_000])
  refundPayment(world, order, order.pay) // refunds the rest: never more than was paid
  // With nothing left of its commission, the refunded order's entry is gone from the list instead
  // of showing 0. The other entry is earned but still frozen, so the wallet has 0.
  expect({ earned: getCommissions(), free: walletOf(world, newcomer.uid).commission }).toEqual({
    earned: [52_000],
    free: 0,
  })
  // One day past the freeze, the same 52000 cents become available without a new entry.
  server.moveClock(16 * 86400) // commission is frozen for 15 days
  expect({ earned: getCommissions(), free: walletOf(world, newcomer.uid).commission }).toEqual({
    earned: [52_000],
    free: 52_000,
  })
})
