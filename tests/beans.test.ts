import { expect, test } from './app'

/** A user with 1280 beans. */
const NAME = '何以川'

test('Buys beans, and shows them in the balance, the log and the orders', async ({ app, server }) => {
  const person = server.world.person(NAME)
  await app.signInAs(person)
  await app.open('/pages/user/index')
  await app.expectText('1,280')
  await app.goTo('/pages/user/compute-beans-recharge/index')
  await app.tap(/^3000/)
  await app.tap('确认并支付')
  await expect
    .poll(() => server.calls('viz/user/compute-beans/recharge-orders'))
    .toEqual([{ amount_yuan: 30, pay_channel: 'alipay', pay_scene: 'app' }])
  await app.tap('用支付宝支付')
  await app.expectText('支付成功')
  await app.expectAddress('/pages/user/index')
  await app.expectText('4,280')

  await app.tap('明细')
  await app.expectText('+3000')
  await app.tap('充值明细')
  await app.screen.getByRole('button', { name: '3000豆' }).first().tap()
  await app.expectText('-30.00')
  await app.expectText('支付宝支付')
})

test('Confirms a payment, although the reply to the new order has no number', async ({ app, server }) => {
  await app.page.route('**/compute-beans/recharge-orders', async route => {
    const response = await route.fetch()
    const reply = await response.json()
    delete reply.data.order_no
    return route.fulfill({ response, json: reply })
  })
  await app.signInAs(server.world.person(NAME))
  await app.open('/pages/user/compute-beans-recharge/index')
  await app.tap('确认并支付')
  await app.tap('用支付宝支付')
  await app.expectText('支付成功')
})

test('Keeps the page after a cancelled payment, and lists the order as unpaid', async ({ app, server }) => {
  const person = server.world.person(NAME)
  await app.signInAs(person)
  await app.open('/pages/user/compute-beans-recharge/index')
  await app.type('输入金额', '12.345')
  await app.expectText('12.35')
  await app.tap('微信支付')
  await app.tap('确认并支付')
  await app.tap('取消')
  await app.expectText('取消支付')
  await expect(app.button('确认并支付')).toBeEnabled()
  await app.tap('充值明细')
  await app.expectText('待支付')
  expect(person.beans).toBe(1280)
})
