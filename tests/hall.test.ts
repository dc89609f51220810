import { expect, test } from './app'

const HALL = 'chat/group/supply/v2/order-hall'
const CREATE_QUOTE = `${HALL}/quote/create`

test('Opens the quotes for a visitor after the login, and updates the pages below', async ({ app, server }) => {
  await app.open('/pages/business/order-hall/index', { type: 'inquiry' })
  await expect(app.screen.getByRole('tab', { name: '询价' })).toHaveAttribute('aria-selected', 'true')
  await app.expectText('开通会员，解锁全部商机特权')
  await app.type('搜索型号、品类或需求', '量子计算机')
  await app.tap('搜索')
  await app.expectText('暂无公开需求')
  await app.tap('清除')
  await app.tap('搜索')
  await app.tap(/^H100 80G SXM5 八卡整机，含三年质保/)
  await app.tap(/^8报价/)
  await app.signInWithPassword(server.world.person('林晚舟'))
  await app.expectText('共 8 条报价')
  await app.expectText('¥2,186,000')
  await app.back()
  await app.expectText('立即联系')
  await app.expectAddress('/pages/business/order-hall/detail', 'card_id=8001&can_contact=0') // a reload keeps the page
  await app.back()
  await app.expectText('专业版会员')
})

test('Keeps a refused quote, and sends it again with the same id', async ({ app, server }) => {
  await app.signInAs(server.world.person('何以川'))
  await app.open('/pages/index/mallPage')
  await app.tap('订单大厅')
  await app.tap(/^H100 80G SXM5 八卡整机，含三年质保/)
  await app.tap(/^立即报价/)
  await app.tap('提交报价')
  await app.expectText('请填写金额')
  await app.type('请输入报价金额，默认含税', '2150000')
  await app.type('请输入可供应数量', '2')
  const restore = server.refuse(CREATE_QUOTE, { status: 500, message: '服务器开小差了，请稍后再试', data: null })
  await app.tap('提交报价')
  await app.expectText('服务器开小差了，请稍后再试')
  restore()
  await app.tap('提交报价')
  await app.expectText('报价已提交')
  const [first, second] = server.calls(CREATE_QUOTE)
  expect(second).toEqual(first)
  await app.back()
  await app.expectText(/^9 报价$/)
})

test("After a lost reply, doesn't take the same price for another inquiry as the result", async ({ app, server }) => {
  await app.signInAs(server.world.person('何以川'))
  const fillInQuote = async (card_id: number) => {
    await app.open('/pages/business/order-hall/detail', { card_id })
    await app.tap(/^立即报价/)
    await app.type('请输入报价金额，默认含税', '98000')
    await app.type('请输入可供应数量', '2')
  }
  await fillInQuote(8001)
  // The existing quotes, read ahead.
  await expect.poll(() => server.calls('chat/group/supply/quote/user_list').length).toBe(1)
  const restoreCalls = [server.drop(CREATE_QUOTE), server.drop('chat/group/supply/quote/user_list')]
  await app.tap('提交报价')
  await app.expectText(/^未收到处理结果/)
  for (const restore of restoreCalls) restore()
  await fillInQuote(8003)
  await app.tap('提交报价')
  await app.expectText('报价已提交')
  await fillInQuote(8001)
  await app.tap('提交报价')
  await app.expectText('报价已提交')
  expect(server.calls(CREATE_QUOTE).map(({ card_id }) => card_id)).toEqual([8001, 8003, 8001])
})

test('Offers a membership to see the quotes of others, and shows them after the purchase', async ({ app, server }) => {
  await app.signInAs(server.world.person('何以川'))
  await app.open('/pages/business/order-hall/quotes', { card_id: 8001 })
  await app.expectAddress('/pages/business/membership/open')
  await app.back()
  await app.expectText('仅会员可查看其他人的报价')
  await app.tap('立即开通会员')
  await app.tap('立即开通')
  await app.tap('用微信支付')
  await app.expectText('会员开通成功')
  await app.back()
  await app.back()
  await app.expectText('共 8 条报价')
})

test('Offers a membership when the current one expires while a card is open', async ({ app, server }) => {
  await app.signInAs(server.world.person('林晚舟'))
  await app.open('/pages/business/order-hall/detail', { card_id: 8001 })
  await app.expectText('查看联系方式')
  // The membership has expired.
  server.refuse('membership/center', { status: 200, message: 'ok', data: { status: 'free' } })
  server.refuse(`${HALL}/contact/record`, '开通会员可查看联系方式')
  await app.tap('立即联系')
  await app.expectText('立即开通会员')
})

for (const [endpoint, address, text] of [
  ['list', '/pages/business/order-hall/index', 'H100 80G SXM5 八卡整机，含三年质保'],
  ['detail', '/pages/business/order-hall/detail', '衡川算力科技（上海）有限公司'],
] as const) {
  test(`Shows the page for visitors when the login has expired: ${endpoint}`, async ({ app, server }) => {
    await app.signInAs(server.world.person('何以川'))
    server.refuse('membership/center', { status: 410000, message: '登录已失效，请重新登录', data: null })
    const release = server.hold(`${HALL}/${endpoint}`)
    await app.open(address, { card_id: 8001 })
    await expect.poll(() => app.page.evaluate(() => localStorage.getItem('LOGIN_STATUS'))).toBeNull()
    release() // the reply to a request of the expired login
    await app.expectText(text)
  })
}
