import { sendMessage } from '../server/sendMessage'
import { supply } from '../server/world/supply'
import { expect, test } from './app'

const HOUR = 3_600_000
const DAY = 24 * HOUR

test('after a day in the background, times of messages are up to date, and old prices show their time', async ({
  app,
  server,
}) => {
  await app.signInAs(server.world.person('何以川'))
  await app.installClock()
  sendMessage(server, 'group_chat', server.world.groups.get(8)!, { uid: 9, msn: '整机到货两台', msn_type: 1 })
  await app.open('/pages/chat/customer_list/chat', { isGroup: '1', groupId: '8' })
  await app.expectText('整机到货两台')
  const times = app.screen.getByText(/^(昨天 )?\d\d:\d\d$/)
  const time = await times.last().textContent()
  await app.passTime(DAY)
  await expect(times.last()).toHaveText(`昨天 ${time}`)

  await app.goTo('/pages/trends/index')
  await app.expectText('218,600')
  await app.expectNoText('的行情')
  const releaseReply = server.hold('viz/market/home')
  await app.passTime(HOUR)
  await app.expectText(/\d\d:\d\d 的行情$/)
  releaseReply()
  await app.expectNoText('的行情')
})

test('an open page updates at midnight, and when its cards expire', async ({ app, server }) => {
  await app.signInAs(server.world.person('何以川'))
  await app.installClock()
  await app.open('/pages/users/user_sgin/index')
  await app.tap(/^立即签到/)
  await app.expectText('今日已签到')
  await app.passTime(DAY)
  await app.expectText(/^立即签到/)

  await app.goTo('/pages/business/order-hall/index', { type: 'inquiry' })
  await app.expectText(/^H100 80G SXM5 八卡整机，含三年质保/)
  await app.passTime(30 * DAY)
  await app.expectText('暂无公开需求')
  await app.expectText(/^正在询价\s*0条$/)
})

test('a card that has expired while another page was open shows it on return', async ({ app, server }) => {
  await app.signInAs(server.world.person('何以川'))
  await app.installClock()
  for (const entry of supply.of(server.world).entries)
    entry.expires_at = Math.min(entry.expires_at, server.world.now() + 600)
  await app.open('/pages/chat/my_quote/index')
  await app.screen.getByRole('button', { name: '管理' }).first().tap()
  await app.tap('退出管理')
  await app.screen
    .getByRole('button', { name: /^(去)?联系/ })
    .first()
    .tap()
  await expect(app.screen.getByRole('textbox')).toBeVisible()
  await app.passTime(HOUR)
  await app.back()
  await app.expectText('已过期')
  await app.expectNoText('生效中')
})

test.describe('on a phone in another time zone, whose clock is an hour slow', () => {
  test.use({ timezoneId: 'Europe/Berlin' })

  test("sales end by the server's clock, and payment deadlines are in China's time", async ({ app, server }) => {
    await app.signInAs(server.world.person('何以川'))
    await app.installClock(-HOUR)
    await app.open('/pages/small_page/index', { diyId: '2' })
    await expect(app.screen.getByRole('timer')).toHaveText(/^23:59:\d\d$/)

    await app.goTo('/pages/users/order_list/index')
    await app.tap('立即支付')
    const [, orderTime] = await app.screen
      .getByText(/^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d$/)
      .first()
      .textContent()
      .then(text => /^\d{4}-(.{11})/.exec(text!)!)
    const [, deadline] = await app.screen
      .getByText(/前完成支付/)
      .first()
      .textContent()
      .then(text => /请在 北京时间 (.{11}) 前/.exec(text!)!)
    // The texts have no year. The remainder is also correct if New Year is between the two times.
    expect((Date.parse(`2026-${deadline}`) - Date.parse(`2026-${orderTime}`) + 366 * DAY) % DAY).toBe(HOUR / 2)
  })
})
