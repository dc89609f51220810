import { expect, test } from './app'

test('Updates a card in the order hall after the purchase of a membership', async ({ app, server }) => {
  await app.signInAs(server.world.person('何以川'))
  await app.open('/pages/business/order-hall/detail', { card_id: 8001 })
  await app.tap(/^联系采购方/)
  await app.expectText('当前版本：基础版（免费使用）')
  await app.tap('立即开通')
  await app.tap('用微信支付')
  await app.expectText('会员开通成功')
  await app.expectAddress('/pages/business/membership/benefits')
  await app.expectText('您的会员类型：专业版')
  expect(server.calls('membership/orders')).toEqual([
    { plan_id: 2, pay_type: 'weixin', operation_id: expect.stringMatching(/^[\da-f-]{36}$/), return_url: '' },
  ])

  await app.back()
  await app.expectText('当前版本：专业版')
  await app.back()
  await app.expectText('查看联系方式')
  await app.tap('立即联系')
  await app.expectAddress('/pages/chat/customer_list/chat', 'uuid=1004')
})

test('Charges once for a membership that becomes active late', async ({ app, server }) => {
  await app.signInAs(server.world.person('何以川'))
  await app.open('/pages/business/membership/open', { subject: 'personal', edition: 'flagship' })
  await app.expectText('529.00')
  const restore = server.drop('membership/orders', 'after') // the server creates the order, but its reply is lost
  await app.tap('立即开通')
  await app.expectText('会员下单失败，请稍后重试')
  restore()
  await app.tap('立即开通')
  await app.tap('取消')
  await app.expectText('已取消支付')

  // The server doesn't list the membership yet.
  const activateMembership = server.refuse('membership/center', { status: 200, message: '', data: { status: 'free' } })
  await app.tap('立即开通')
  await app.tap('用微信支付')
  await app.expectText('支付已完成，会员状态同步中')
  await app.tap('知道了')
  await app.tap('立即开通')
  await app.expectText('支付已完成，会员状态同步中')
  await app.tap('知道了')
  activateMembership()
  await app.expectText('会员开通成功')
  expect(server.calls('dev/pay')).toHaveLength(1)
})

test('Assigns a seat once, and confirms it only by the list of members', async ({ app, server }) => {
  await app.signInAs(server.world.person('陈屿'))
  await app.open('/pages/business/membership/benefits')
  await app.tap(/成员与名额管理/)
  await app.expectText('3 / 5 个')
  await app.tap('+分配名额')

  const searchFor = async (phone: string) => {
    await app.type('输入成员手机号搜索', phone)
    await app.tap('搜索')
  }
  await searchFor('137 7065')
  await app.expectText('请输入完整成员手机号')
  expect(server.calls('membership/enterprise/user/search')).toEqual([])
  await searchFor('13621780394')
  await app.expectText('该账号为企业主号或已分配成员')

  await searchFor('+86 137-7065-1128')
  await app.tap('顾南')
  const restore = server.drop('membership/enterprise/members', 'after')
  await app.tap('确认分配')
  await app.expectText('分配失败，请重试') // not even the list of seats could be loaded, so nothing was sent
  restore()
  const release = server.hold('membership/enterprise/members')
  await app.tap('确认分配')
  await app.expectText('正在确认分配…')
  release()
  await app.expectText('分配成功')
  await app.expectAddress('/pages/business/membership/enterprise/members')
  await app.expectText('2 / 5 个')
  await app.expectText('顾南')
})

test("Doesn't open the login again when the user goes back after an expired login", async ({ app, server }) => {
  await app.signInAs(server.world.person('林晚舟'))
  await app.open('/pages/index/mallPage')
  await app.expectText('4U 八卡整机准系统')
  // Only this page's request notices the expired login.
  server.refuse('membership/center', { status: 410000, message: '请先登录', data: null })
  await app.tap('会员中心')
  await app.expectAddress('/pages/users/login/index')
  await app.back()
  await app.expectText('登录后查看')
  await app.back()
  await app.expectAddress('/pages/index/mallPage')
})
