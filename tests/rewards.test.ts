import { walletOf } from '../server/world/wallet'
import { expect, test } from './app'
import { readQrPicture } from './readQr'

const HE = '何以川'

// The server's wallets count points, and money in cents.

test('exchanges points for a product once, although the reply is lost', async ({ app, server }) => {
  const person = server.world.person(HE)
  await app.signInAs(person)
  await app.open('/pages/points_mall/index')
  await app.tap('周边')
  await app.tap(/^机箱散热风扇 120mm/)
  await app.expectText('市场价：￥45')
  await app.expectNoText(/\+0元/)
  await app.tap('立即兑换')
  await app.expectText('免运费')
  await app.type('请添加备注（150字以内）', '工作日送货')
  server.drop('points/order/create', 'after')
  await app.tap('立即兑换')
  await app.expectAddress('/pages/points_mall/exchange_record')
  await app.expectText('待发货')
  expect(walletOf(server.world, person.uid).points).toBe(640 - 260)
  await app.screen.getByRole('button', { name: '查看详情' }).first().tap()
  await app.expectText('工作日送货')
})

test('keeps an order unpaid until its money part is paid', async ({ app, server }) => {
  const person = server.world.person(HE)
  const wallet = walletOf(server.world, person.uid)
  wallet.points = 5000
  await app.signInAs(person)
  await app.open('/pages/points_mall/integral_goods_details', { id: 301 })
  await app.button(/^颜色/).tap()
  await app.tap('深海蓝')
  await app.expectText('已售罄')
  await app.tap('关闭')
  await app.expectText('无法兑换')
  await app.button(/^颜色/).tap()
  await app.tap('月岩白')
  await app.tap('立即兑换')
  await app.expectText('￥99.00')

  // Chooses another address in the address book, and comes back.
  await app.tap(HE)
  await app.tap('管理收货地址')
  await app.tap('顾南')
  await app.expectText('上海市嘉定区安亭镇')
  await app.tap('立即兑换')
  await app.tap('取消')
  await app.expectText(/前完成支付!/)
  await expect(app.screen.locator('[aria-current=step]')).toHaveText('待付款')
  expect(wallet.points).toBe(2200)
  await app.tap('立即支付')
  await app.tap(/^余额支付/)
  await app.expectText('支付成功')
  await app.expectText('待发货')
  expect(wallet).toMatchObject({ points: 2200, money: 86_050 - 9900 })
})

test('checks in for today, and updates the growth points for the next level', async ({ app, server }) => {
  await app.signInAs(server.world.person(HE))
  await app.open('/pages/users/user_grade/index')
  await app.expectText('距钻石会员还差740点')
  await app.screen.getByRole('button', { name: '去完成' }).first().tap()
  await app.tap(/^立即签到/)
  await app.expectText('今日已签到')
  await app.expectText('5天')
  await app.back()
  await app.expectText('距钻石会员还差730点')
  await app.expectText('已完成')
})

test("withdraws commission to a bank card once, and doesn't store the card number", async ({ app, server }) => {
  const person = server.world.person(HE)
  await app.signInAs(person)
  await app.open('/pages/users/user_spread_user/index')
  await app.tap('提现')
  await app.type('最低提现金额100', '300')
  await app.tap(/^提现至/)
  await app.tap('支付宝')
  await expect(app.screen.getByRole('textbox', { name: '提现', exact: true })).toHaveValue('300')
  await app.tap(/^提现至/)
  await app.tap('银行卡')
  await app.tap('提现')
  await app.expectText('请输入持卡人姓名')
  await app.type('请输入持卡人姓名', HE)
  await app.type('请填写卡号', '6222021208003571246')
  await app.type('请输入支行信息', '科技园支行')
  await app.tap(/^银行请选择/)
  await app.tap('确定')
  const readStored = async () =>
    (await app.page.evaluate(() => JSON.stringify([localStorage, sessionStorage, history.state]))).replaceAll(' ', '')
  await expect.poll(readStored).toContain('科技园支行') // the draft
  expect(await readStored()).not.toContain('62220212')
  server.drop('user/extract', 'after')
  await app.tap('提现')
  await app.expectAddress('/pages/users/user_spread_money/index', 'type=1')
  await app.expectText('-300.00')
  expect(walletOf(server.world, person.uid).commission).toBe(2680)
  expect(await readStored()).not.toContain('62220212')
})

test('after an unknown outcome, asks before sending a request with another bank card or address', async ({
  app,
  server,
}) => {
  await app.signInAs(server.world.person(HE))
  /** Loses the reply, and also the list in which the app looks for the result. */
  const submitWithLostReply = async (call: string, listCall: string, button: string) => {
    const restoreCalls = [server.drop(call, 'after'), server.drop(listCall)]
    await app.tap(button)
    await app.expectText(/^未收到处理结果，可能已经成功/)
    await app.tap('知道了')
    for (const restore of restoreCalls) restore()
  }
  await app.open('/pages/users/user_cash/index')
  await app.type('最低提现金额100', '120')
  await app.type('请输入持卡人姓名', HE)
  await app.type('请填写卡号', '6222021208003571246')
  await app.type('请输入支行信息', '科技园支行')
  await app.tap(/^银行请选择/)
  await app.tap('确定')
  await submitWithLostReply('user/extract', 'user/extract/lst', '提现')
  await app.type('请填写卡号', '6222021208003577777')
  await app.tap('提现')
  await app.expectText('刚才已经申请提现¥120至尾号1246的银行卡。还要再申请提现¥120至尾号7777的银行卡吗？')
  await app.tap('不用了')
  await app.expectAddress('/pages/users/user_cash/index')
  await app.expectNoText('提现申请已提交')

  await app.open('/pages/points_mall/index')
  await app.tap('周边')
  await app.tap(/^机箱散热风扇 120mm/)
  await app.tap('立即兑换')
  await app.expectText('免运费')
  await submitWithLostReply('points/order/create', 'points/order/lst', '立即兑换')
  await app.tap(HE)
  await app.tap('管理收货地址')
  await app.tap('顾南')
  await app.expectText('上海市嘉定区安亭镇')
  await app.tap('立即兑换')
  await app.expectText(/^刚才已经兑换“机箱散热风扇.*”寄给何以川。还要再兑换“机箱散热风扇.*”寄给顾南吗？$/)
  await app.tap('不用了')
  await app.expectNoText('兑换成功')
  expect(['user/extract', 'points/order/create'].map(call => server.calls(call).length)).toEqual([1, 1])
})

test('buys a membership of the mall from the balance', async ({ app, server }) => {
  const person = server.world.person(HE)
  await app.signInAs(person)
  await app.open('/pages/annex/vip_center/index')
  await app.expectText('开通享六大特权，省钱又省心')
  await app.screen.getByRole('radio', { name: /年卡/ }).tap()
  const release = server.hold('svip/order/create')
  await app.tap('立即开通')
  // The last choice counts, also while the other plan is being ordered.
  await app.screen.getByRole('radio', { name: /季卡/ }).tap()
  release()
  server.drop('svip/order/pay/2', 'after')
  await app.tap(/^余额支付/)
  await app.expectText('支付成功')
  await app.expectText(/^\d{4}-\d\d-\d\d到期$/)
  await app.expectText('立即续费')
  expect(walletOf(server.world, person.uid).money).toBe(86_050 - 7900)
})

test("a user who opens the link of a poster counts as invited by the poster's owner", async ({
  app,
  openAnotherApp,
  server,
}) => {
  await app.signInAs(server.world.person(HE))
  await app.open('/pages/users/user_spread_code/index')
  const url = await readQrPicture(app.screen.getByAltText('二维码').first())

  const newcomer = await openAnotherApp()
  await newcomer.signInAs(server.world.person('程小满'))
  await newcomer.page.goto(url)
  await expect.poll(() => server.world.person('程小满').referrer).toBe(server.world.person(HE).uid)
  await app.open('/pages/users/promoter-list/index')
  await app.expectText('程小满')
})

test('opens the promotion page from the mall, and becomes a promoter', async ({ app, server }) => {
  await app.signInAs(server.world.person('程小满'))
  await app.open('/pages/index/mallPage')
  await app.tap('我的账户')
  await app.tap('我的推广')
  await app.tap('成为分销员')
  await app.expectText('购买礼包商品，付款后即成为分销员')
  await app.tap('成为分销员')
  await app.expectText('请阅读并同意分销协议')
  await app.tap('我已阅读并同意分销协议')
  await app.tap('成为分销员')
  await app.expectText('当前可提现金额')
})
