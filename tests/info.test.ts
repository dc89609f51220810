import { registrations, rentalRequests } from '../server/forms'
import { expect, test } from './app'

test('questions are filtered while typing, without a request, and each full answer is loaded once', async ({
  app,
  server,
}) => {
  await app.open('/pages/faq/index')
  await app.expectText('采购整机需要提供哪些信息？')
  await expect.poll(() => server.calls('faq/list')).toMatchObject([{ page: '1', limit: '200' }])
  await app.tap('发票合规')
  await app.tap('二手设备能开发票吗？')
  await app.expectText('由商家决定')
  await app.tap('二手设备能开发票吗？')
  await app.tap('二手设备能开发票吗？')
  expect(server.calls('faq/detail/faq-invoice-3')).toHaveLength(1)

  const requestCount = server.calls('faq/list').length
  await app.type('搜索 GPU 服务器、算力租赁、维修回收、发票、售后等问题', '香蕉')
  await app.expectText('没有找到完全匹配的问题。')
  expect(server.calls('faq/list')).toHaveLength(requestCount)

  await app.tap('显卡维修大概要多久？')
  await expect(app.screen.locator('#faq-faq-repair-1')).toContainText('由您确认后再维修')
})

test('shows the built-in questions and answers if the server fails', async ({ app, server }) => {
  for (const path of ['faq/categories', 'faq/list', 'faq/detail/faq-purchase-2']) server.refuse(path, '服务器开小差了')
  await app.open('/pages/faq/index')
  await app.tap('报价的有效期是多久？')
  await app.expectText('以报价单上的日期为准')
  await app.expectNoText('服务器开小差了')
})

test('the answer to a popular question unfolds in place if the server does not have the question', async ({
  app,
  server,
}) => {
  server.refuse('faq/list', {
    status: 200,
    message: '',
    data: { list: [{ id: 1, question: '可以自提吗？', answer: '可以。' }] },
  })
  await app.open('/pages/faq/index')
  await app.expectText('可以自提吗？')
  await app.tap('显卡维修大概要多久？')
  await app.expectText('收起')
})

test('after a maintenance, the app opens again by a reload, by 重新加载, or when it comes back to the front', async ({
  app,
}) => {
  const closeSite = () =>
    app.page.route('**/api/**', route =>
      route.fulfill({ json: { status: 501, message: '系统升级中，约20分钟后恢复' } }),
    )
  const setVisible = (visibilityState: 'visible' | 'hidden') =>
    app.page.evaluate(value => {
      Object.defineProperty(document, 'visibilityState', { value, configurable: true })
      document.dispatchEvent(new Event('visibilitychange'))
    }, visibilityState)
  await closeSite()
  await app.open('/pages/faq/index')
  await app.expectAddress('/pages/error/index')
  await app.expectText('系统升级中，约20分钟后恢复')
  await app.page.unrouteAll()
  await app.page.reload()
  await app.expectAddress('/pages/index/newIndex')

  for (const tryAgain of [() => app.tap('重新加载'), () => setVisible('hidden').then(() => setVisible('visible'))]) {
    await closeSite()
    // The home page may have noticed already, and be gone.
    await app.button('商城').evaluateAll(tabs => tabs.forEach(tab => (tab as HTMLElement).click()))
    await app.expectAddress('/pages/error/index')
    await app.expectText('系统升级中，约20分钟后恢复')
    await app.page.unrouteAll()
    await tryAgain()
    await app.expectAddress('/pages/index/newIndex')
  }
})

test('a merchant signs in and then opens the application', async ({ app, server }) => {
  await app.open('/pages/about/index')
  await app.tap('菜单')
  await app.tap('商家入驻')
  await app.expectAddress('/pages/merchant/index')
  await app.tap('申请入驻')
  await app.expectAddress('/pages/users/login/index')
  await app.signInWithPassword(server.world.person('程小满'))
  await app.expectAddress('/pages/merchant/index')
  await app.tap('申请入驻')
  await app.expectAddress('/pages/store/settled/index')
})

test('the registration keeps its input during the login, shows one error at a time, and is sent once', async ({
  app,
  server,
}) => {
  const user = server.world.person('程小满')
  await app.open('/pages/questionnaire/index')
  await app.type('请输入姓名', '程小满')
  await app.tap('提交')
  await app.expectAddress('/pages/users/login/index')
  await app.signInWithPassword(user)
  await app.expectAddress('/pages/questionnaire/index')
  await expect(app.screen.getByPlaceholder('请输入姓名')).toHaveValue('程小满')
  await app.tap('女')
  await app.type('请输入联系方式', '12816094452')
  await app.tap('提交')
  await app.expectText('请输入正确的手机号码')
  await app.type('请输入联系方式', '16816094452')
  await app.tap('提交')
  await app.expectText('请输入职位')
  await app.type('请输入公司名称', '小满工作室')
  await app.type('请输入职位', '站长')
  await app.type('请输入所属行业', '游戏')
  await app.tap('0-3 年')
  expect(server.calls('questionnaire/register')).toEqual([])

  server.drop('questionnaire/register', 'after')
  await app.tap('提交')
  await app.expectAddress('/pages/questionnairesuccess/index')
  await app.expectNoText('您已经报名成功')
  expect(registrations.of(server.world).get(user.uid)).toMatchObject({
    phone: '16816094452',
    years: '0-3 年',
    position: '站长',
    email: '',
  })
  await app.open('/pages/questionnaire/index')
  await app.expectAddress('/pages/questionnairesuccess/index', 'status=1')
  await app.expectText('您已经报名成功')
})

test('after a lost reply, the user decides whether to send a rental request again; then the form closes', async ({
  app,
  server,
}) => {
  await app.signInAs(server.world.person('何以川'))
  await app.open('/pages/faq/index')
  await app.goTo('/pages/goForm/index')
  await app.type('请输入姓名', '何以川')
  await app.type('请输入联系方式', '13805712086')
  await app.tap('提交')
  await app.expectText('请输入公司名称')
  await app.type('请输入公司名称', '以川智算')
  const restore = server.drop('user/records/create', 'after')
  await app.tap('提交')
  await app.expectText('未收到处理结果，可能已经成功')
  restore()
  await app.tap('知道了')
  await app.tap('提交')
  await app.expectText('刚才提交租赁申请，未收到处理结果，可能已经成功。还要再提交租赁申请吗？')
  await app.tap('不用了')
  await app.type('请填写详细需求', '64卡，三个月')
  await app.tap('提交')
  await app.tap('再次提交')
  await app.expectText('提交成功')
  await app.expectAddress('/pages/faq/index')
  expect(rentalRequests.of(server.world)).toMatchObject([
    { content: '' },
    { real_name: '何以川', company: '以川智算', content: '64卡，三个月' },
  ])
})

test('a shared link previews the listing, opens its page on tap, and tries the installed app before the download', async ({
  app,
}) => {
  const path = 'pages/trade/goodsdetail/index'
  await app.open('/pages/share/index', { id: 101, type: 'goods', path, options: '{"uid":7}' })
  await app.expectText('DDR5 64G RECC 4800 拆机 96 条打包出')
  await expect(app.button('在线联系')).toBeHidden()
  await app.tap('DDR5 64G RECC 4800 拆机 96 条打包出')
  await app.expectAddress(`/${path}`, 'uid=7&id=101')
  await expect(app.button('在线联系')).toBeVisible()

  // Has to be the last step: browsers show a dialog before they open another app, and ignore taps until it is closed.
  await app.back()
  const download = app.page.waitForRequest('https://www.orvane.example/download/')
  await app.page.route('https://www.orvane.example/**', route => route.abort())
  await app.tap('下载APP')
  await expect(app.page.locator('body > iframe')).toHaveAttribute('src', `orvapp://open/${path}?uid=7&id=101`)
  await download
})

test('a shared link to a listing that needs a login shows the login and download buttons', async ({ app }) => {
  await app.open('/pages/share/index', { id: 103, type: 'goods', path: 'pages/trade/goodsdetail/index' })
  await app.expectText('登录后查看')
  await expect(app.button('下载APP')).toBeVisible()
  await app.tap('去登录')
  await app.expectAddress('/pages/users/login/index')
})
