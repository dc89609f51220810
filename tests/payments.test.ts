import { getTotalPaid } from '../server/payments'
import { nextOrderId } from '../server/world/orders'
import { expect, test } from './app'
import type { App } from './app'

const HE = '何以川'

/** A payment provider in the page. */
interface Provider {
  /** What the app has passed to the provider. */
  orderInfo: unknown
  /** Reports success to the app. */
  report?: () => void
  setVisible: (isVisible: boolean) => void
}

/** Installs payment providers. They open, but never report a result. */
const installProviders = ({ page }: App, ...providers: string[]) => page.addInitScript((providers) => {
  let state = 'visible'
  Object.defineProperty(document, 'visibilityState', { get: () => state })
  const provider: Provider = { orderInfo: undefined, setVisible(isVisible) {
    state = isVisible ? 'visible' : 'hidden'
    document.dispatchEvent(new Event('visibilitychange'))
  } }
  Object.assign(window, { provider, orvappPayment: {
    getProviders: async () => ({ providers }),
    pay: ({ orderInfo }: { orderInfo: unknown }) => new Promise<void>((resolve) => { Object.assign(provider, { orderInfo, report: resolve }) }),
  } })
}, providers)

/** Runs a function in the page, with its provider. */
const withProvider = <Value>({ page }: App, use: (provider: Provider) => Value) =>
  page.evaluate(`(${String(use)})(window.provider)`) as Promise<Value>

/** The server learns that the user has paid, the app doesn't. */
const payAtProvider = async (app: App) => {
  const orderInfo = await withProvider(app, ({ orderInfo }) => orderInfo)
  await app.page.request.post(new URL('/api/dev/pay', app.page.url()).href, { data: { orderInfo } })
}

/** Waits until the provider has opened, and returns to the app without a result. `pay` runs meanwhile. */
async function visitProvider(app: App, pay = () => Promise.resolve()) {
  await expect.poll(() => withProvider(app, ({ orderInfo }) => Boolean(orderInfo))).toBe(true)
  await withProvider(app, ({ setVisible }) => setVisible(false))
  await pay()
  await withProvider(app, ({ setVisible }) => setVisible(true))
}

test.beforeEach(({ app, server }) => app.signInAs(server.world.person(HE)))

test('when the user returns from a provider without a result, the server decides whether the order is paid', async ({ app, server }) => {
  await installProviders(app, 'wxpay', 'alipay')
  await app.open('/pages/users/order_confirm/index', { cartId: 13 })
  await app.tap('提交订单')
  await visitProvider(app)
  await app.expectText('暂未收到付款，如已付款请勿重复支付')
  await app.tap('立即支付')
  await app.tap(/^微信支付/)
  await app.expectText('刚才的付款还没有结果。如已付款，请勿重复支付。')
  await app.tap('不用了')
  await payAtProvider(app)
  await app.expectAddress('/pages/users/order_list/index', 'status=1')

  await app.open('/pages/users/order_confirm/index', { cartId: 12 })
  await app.tap('提交订单')
  await visitProvider(app, () => payAtProvider(app))
  await app.expectText('支付成功')
  expect(getTotalPaid(server.world, 7)).toBe(471_800 + 1_344_000)
})

test('a membership whose payment arrives late isn\'t bought a second time', async ({ app, server }) => {
  await installProviders(app, 'wxpay')
  await app.open('/pages/annex/vip_center/index')
  await app.tap('立即开通')
  await app.tap(/^微信支付/)
  await visitProvider(app)
  await app.expectText('暂未收到付款，如已付款请勿重复支付')
  await app.tap('关闭')
  await app.tap('立即开通')
  await app.expectText('选择付款方式')
  await payAtProvider(app)
  await app.expectText('支付成功')
  await expect(app.page.getByText('选择付款方式')).toBeHidden()
  await app.tap('立即续费')
  await app.tap(/^微信支付/)
  await app.expectText('刚才已经开通会员。还要再开通会员吗？')
  const previousOrderInfo = await withProvider(app, ({ orderInfo }) => orderInfo)
  await app.tap('再次支付') // asked once, not twice
  await expect.poll(() => withProvider(app, ({ orderInfo }) => orderInfo)).not.toEqual(previousOrderInfo)
  expect(getTotalPaid(server.world, 7)).toBe(2900)
})

test('a document opens as soon as a late payment has arrived', async ({ app, server }) => {
  await installProviders(app, 'wxpay')
  await app.open('/pages/book/payment/index', { id: 1, price: '9.90' })
  await app.tap('原价支付下载')
  await app.tap(/^微信支付/)
  await visitProvider(app)
  await app.expectText('暂未收到付款，如已付款请勿重复支付')
  await payAtProvider(app)
  await app.expectText('支付成功')
  await app.expectAddress('/pages/book/detail/index', 'id=1&path=home')
  expect(getTotalPaid(server.world, 7)).toBe(990)
})

test('a payment for an order that has closed meanwhile is refunded, and the app says so', async ({ app, server }) => {
  await installProviders(app, 'wxpay')
  await app.open('/pages/users/order_confirm/index', { cartId: 13 })
  await app.tap('提交订单')
  await visitProvider(app, () => {
    server.moveClock(31 * 60)
    return payAtProvider(app)
  })
  await app.expectText('订单已关闭，已付款项将原路退回')
  expect(getTotalPaid(server.world, 7)).toBe(0)
})

test('only payment methods of this device are offered, and without any nothing can be ordered', async ({ app, server }) => {
  await installProviders(app)
  const previousId = nextOrderId(server.world)
  server.world.config.yue_pay_status = 0 // no payment from the balance
  await app.open('/pages/users/order_confirm/index', { cartId: 13 })
  await app.expectText('此设备没有可用的支付方式，请在其他设备上付款')
  await app.tap('提交订单')
  await app.open('/pages/business/membership/open')
  await app.tap('立即开通')
  await app.expectText(/^开通会员需使用微信支付/)
  await app.open('/pages/user/compute-beans-recharge/index')
  await app.expectText('此设备没有可用的支付方式，请在其他设备上付款')
  await expect(app.button('确认并支付')).toBeDisabled()
  expect(nextOrderId(server.world)).toBe(previousId + 1) // no order has taken an id
})
