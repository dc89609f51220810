import { registrations, rentalRequests } from '../server/forms'
import { expect, test } from './app'

test('questions: from the server, narrowed while typing, each answer asked for once', async ({ app, server }) => {
  await app.open('/pages/faq/index')
  await app.sees('采购整机需要提供哪些信息？')
  await expect.poll(() => server.calls('faq/list')).toMatchObject([{ page: '1', limit: '200' }])
  await app.tap('发票合规')
  await app.tap('二手设备能开发票吗？')
  await app.sees('由商家决定')
  await app.tap('二手设备能开发票吗？')
  await app.tap('二手设备能开发票吗？')
  expect(server.calls('faq/detail/faq-invoice-3')).toHaveLength(1)

  const asked = server.calls('faq/list').length
  await app.type('搜索 GPU 服务器、算力租赁、维修回收、发票、售后等问题', '香蕉')
  await app.sees('没有找到完全匹配的问题。')
  expect(server.calls('faq/list')).toHaveLength(asked)

  await app.tap('显卡维修大概要多久？')
  await expect(app.screen.locator('#faq-faq-repair-1')).toContainText('一般三到五天修好寄回')
})

test('without the server there are still answers', async ({ app, server }) => {
  for (const path of ['faq/categories', 'faq/list', 'faq/detail/faq-purchase-2']) server.refuse(path, '服务器开小差了')
  await app.open('/pages/faq/index')
  await app.tap('报价的有效期是多久？')
  await app.sees('现货报价当天有效')
  await app.doesNotSee('服务器开小差了')
})

test('who wants to sell signs in, and goes on to the application', async ({ app, server }) => {
  await app.open('/pages/about/index')
  await app.tap('菜单')
  await app.tap('商家入驻')
  await app.isAt('/pages/merchant/index')
  await app.tap('申请入驻')
  await app.isAt('/pages/users/login/index')
  await app.signIn(server.world.person('程小满'))
  await app.isAt('/pages/merchant/index')
  await app.tap('申请入驻')
  await app.isAt('/pages/store/settled/index')
})

test('a registration outlives the login, says what is missing in its order, and is sent once', async ({ app, server }) => {
  const person = server.world.person('程小满')
  await app.open('/pages/questionnaire/index')
  await app.type('请输入姓名', '程小满')
  await app.tap('提交')
  await app.isAt('/pages/users/login/index')
  await app.signIn(person)
  await app.isAt('/pages/questionnaire/index')
  await expect(app.screen.getByPlaceholder('请输入姓名')).toHaveValue('程小满')
  await app.tap('女')
  await app.type('请输入联系方式', '12816094452')
  await app.tap('提交')
  await app.sees('请输入正确的手机号码')
  await app.type('请输入联系方式', '16816094452')
  await app.tap('提交')
  await app.sees('请输入职位')
  await app.type('请输入公司名称', '小满工作室')
  await app.type('请输入职位', '站长')
  await app.type('请输入所属行业', '游戏')
  await app.tap('0-3 年')
  expect(server.calls('questionnaire/register')).toEqual([])

  const found = server.drop('questionnaire/register', 'after')
  await app.tap('提交')
  await app.sees('操作失败，请重试')
  found()
  await app.tap('提交')
  await app.isAt('/pages/questionnairesuccess/index')
  await app.doesNotSee('您已经报名成功')
  expect(registrations.of(server.world).get(person.uid)).toMatchObject({ phone: '16816094452', years: '0-3 年', position: '站长', email: '' })
  await app.open('/pages/questionnaire/index')
  await app.isAt('/pages/questionnairesuccess/index', 'status=1')
  await app.sees('您已经报名成功')
})

test('a request for computing power arrives once, and closes its form', async ({ app, server }) => {
  await app.isSignedInAs(server.world.person('何以川'))
  await app.open('/pages/faq/index')
  await app.goTo('/pages/goForm/index')
  await app.type('请输入姓名', '何以川')
  await app.type('请输入联系方式', '13805712086')
  await app.tap('提交')
  await app.sees('请输入公司名称')
  await app.type('请输入公司名称', '以川智算')
  const found = server.drop('user/records/create', 'after')
  await app.tap('提交')
  await app.sees('操作失败，请重试')
  found()
  await app.tap('提交')
  await app.sees('提交成功')
  await app.isAt('/pages/faq/index')
  expect(rentalRequests.of(server.world)).toMatchObject([{ real_name: '何以川', company: '以川智算' }])
})

test('a shared link shows the listing, opens it whole, and tries the app before the download', async ({ app }) => {
  const path = 'pages/trade/goodsdetail/index'
  await app.open('/pages/share/index', { id: 101, type: 'goods', path, options: '{"uid":7}' })
  await app.sees('DDR5 64G RECC 4800 拆机 96 条打包出')
  await expect(app.button('在线联系')).toBeHidden()

  const download = app.page.waitForRequest('https://www.orvane.example/download/')
  await app.page.route('https://www.orvane.example/**', route => route.abort())
  await app.tap('下载APP')
  await expect(app.page.locator('body > iframe')).toHaveAttribute('src', `orvapp://open/${path}?uid=7&id=101`)
  await download

  await app.open('/pages/share/index', { id: 101, type: 'goods', path, options: '{"uid":7}' })
  await app.tap('DDR5 64G RECC 4800 拆机 96 条打包出')
  await app.isAt(`/${path}`, 'uid=7&id=101')
  await expect(app.button('在线联系')).toBeVisible()
})

test('a shared link to what visitors may not see keeps its place, with the way into the app', async ({ app }) => {
  await app.open('/pages/share/index', { id: 103, type: 'goods', path: 'pages/trade/goodsdetail/index' })
  await app.sees('登录后查看')
  await expect(app.button('下载APP')).toBeVisible()
  await app.tap('去登录')
  await app.isAt('/pages/users/login/index')
})
