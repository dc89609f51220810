import type { Address, QueryOf } from '@/platform/pages'
import { walletOf } from '../server/world/wallet'
import { expect, test } from './app'

/** A form that the user leaves with unsent text. */
interface Form<A extends Address = Address> {
  form: string
  as?: string
  at: A
  query?: QueryOf<A>
  /** Button that opens the form's sheet. */
  opens?: string | RegExp
  /** Placeholder of a field, and the typed text. */
  field: string
  typed: string
}

const forms: Form[] = [
  { form: 'a new address', at: '/pages/users/user_address/index', field: '请输入姓名', typed: '何以川' },
  { form: 'a nickname', at: '/pages/users/user_nickname/index', field: '请输入或选择微信昵称', typed: '以川' },
  { form: 'an introduction', at: '/pages/users/user_desc/index', field: '输入个人简介(限85个字符以内)', typed: '只做整机' },
  { form: 'a new group', at: '/pages/chat/group_chat/create_group', field: '简单介绍一下群吧', typed: '只聊整机' },
  { form: 'what a group says about itself', at: '/pages/chat/group_chat/create_group', query: { mode: 'edit', groupId: 12 }, field: '简单介绍一下群吧', typed: '只聊整机' },
  { form: 'a notice', at: '/pages/chat/group_chat/edit_group_info', query: { type: 'announcement', groupId: 12 }, field: '请输入群公告', typed: '周五停电' },
  { form: 'a report', at: '/pages/chat/group_chat/report_group', query: { groupId: 12 }, field: '请详细描述问题，以便我们更快核实处理', typed: '反复刷屏' },
  { form: 'what a shop calls a customer', as: '陈屿', at: '/pages/chat/customer_info/index', query: { uid: 7, mer_id: 3 }, field: '请输入', typed: '老主顾' },
  { form: 'a withdrawal', at: '/pages/users/user_cash/index', field: '请输入持卡人姓名', typed: '何以川' },
  { form: 'a sum for beans', at: '/pages/user/compute-beans-recharge/index', field: '输入金额', typed: '88' },
  { form: 'an application for an event', at: '/pages/questionnaire/index', field: '请输入公司名称', typed: '以川智算' },
  { form: 'a wish for computing power', at: '/pages/goForm/index', field: '请填写详细需求', typed: '64卡，三个月' },
  { form: 'a price for a product', at: '/pages/trends/detail', query: { code: 'A100P' }, opens: /^我要报价/, field: '含税价格', typed: '92500' },
  { form: 'a product that the market lacks', at: '/pages/trends/index', opens: '录入产品', field: '请输入产品名称', typed: 'B300' },
  { form: 'a question to everybody', at: '/pages/trends/index', opens: '发起新预测', field: '输入您预测的价格', typed: '12000' },
  { form: 'feedback', at: '/pages/users/feedback/index', field: '请输入文字', typed: '价格页打不开' },
  { form: 'something second-hand', at: '/pages/trade/goods/index', field: '请填写商品标题', typed: 'RTX 4070 一张' },
  { form: 'what a wish says', at: '/pages/trade/buy/index', query: { id: 203 }, field: '请填写求购商品描述', typed: '自用' },
  { form: 'a post', at: '/pages/plantGrass/plant_release/index', query: { type: 'photo' }, field: '分享使用体验和心得，获得更多点赞和关注哦~(1000字以内)', typed: '先验后收。' },
  { form: 'a card for several groups', at: '/pages/chat/my_quote/index', opens: '新建发布', field: '请输入描述（选填）', typed: '只要原厂' },
  { form: 'a new product', at: '/pages/product/addGoods/index', query: { mer_id: 7 }, field: '请输入商品名称', typed: 'RTX 5090 32G' },
  { form: 'what a product costs', at: '/pages/product/addGoods/singleSpecification', query: { mer_id: 7, product_id: 5 }, field: '售价', typed: '25999' },
  { form: 'a class of a shop', at: '/pages/product/storeClassification/addStoreClass', query: { mer_id: 7, id: 4 }, field: '请输入分类', typed: '散热' },
  { form: 'what sending costs', at: '/pages/product/addGoods/addFreightTemplate', query: { mer_id: 7 }, field: '填写模板名称', typed: '小件快递' },
  { form: 'what a shop is to be called', as: '程小满', at: '/pages/store/settled/index', field: '请输入商户名称', typed: '小满内存铺' },
  { form: 'a price for an inquiry', at: '/pages/business/order-hall/detail', query: { card_id: 8001 }, opens: /^立即报价/, field: '请输入报价金额，默认含税', typed: '2150000' },
]

for (const { form, as = '何以川', at, query, opens, field, typed } of forms) {
  test(`${form}: what was typed is there again after the app was closed, and after Back, until it is thrown away`, async ({ app, server }) => {
    await app.isSignedInAs(server.world.person(as))
    await app.open('/pages/users/user_setting/index')
    const begin = async () => { if (opens) await app.tap(opens) }
    await app.goTo(at, query)
    await begin()
    const written = app.screen.getByPlaceholder(field, { exact: true })
    await app.type(field, typed)
    await app.page.reload()
    await begin()
    await app.sees('已恢复上次填写的内容')
    await expect(written).toHaveValue(typed)

    await app.back()
    await app.tap('保存草稿并退出')
    await expect(written).toHaveCount(0)
    await app.goTo(at, query)
    await begin()
    await expect(written).toHaveValue(typed)

    // After saving, a visit without changes leaves no draft.
    await app.back()
    await expect(written).toHaveCount(0)
    await app.goTo(at, query)
    await begin()
    await expect(written).toHaveValue(typed)
    await app.type(field, typed.slice(0, -1))
    await app.back()
    await app.tap('不保存，直接退出')
    await expect(written).toHaveCount(0)
    await app.goTo(at, query)
    await begin()
    await expect(written).not.toHaveValue(typed)
  })
}

test('a photograph that was on its way when the app ended goes on by itself, until the form is thrown away', async ({ app, server }) => {
  await app.isSignedInAs(server.world.person('何以川'))
  await app.open('/pages/users/user_setting/index')
  await app.goTo('/pages/users/feedback/index')
  await app.type('请输入文字', '价格页打不开')
  const letGo = server.hold('upload/image/file')
  const chooser = app.page.waitForEvent('filechooser')
  await app.tap('添加图片')
  await (await chooser).setFiles('server/art/avatar-he.webp')
  const picture = app.button('查看图片1')
  await expect(app.button('删除图片1')).toBeVisible()
  await app.page.waitForTimeout(300) // until the file is stored
  await app.page.reload()
  letGo()
  await expect(picture).toBeVisible()
  await expect(app.button('删除图片1')).toBeVisible()

  const again = server.hold('upload/image/file')
  await app.tap('删除图片1')
  const next = app.page.waitForEvent('filechooser')
  await app.tap('添加图片')
  await (await next).setFiles('server/art/avatar-he.webp')
  await expect(app.button('删除图片1')).toBeVisible()
  await app.back()
  await app.tap('不保存，直接退出')
  await app.goTo('/pages/users/feedback/index')
  again()
  await expect(app.button('添加图片')).toBeVisible()
  await expect(picture).toHaveCount(0)
})

test('a card that was begun for one group isn\'t in the form of another', async ({ app, server }) => {
  await app.isSignedInAs(server.world.person('何以川'))
  const description = app.screen.getByPlaceholder('请输入描述（选填）')
  const begin = async (groupId: number) => {
    await app.open('/pages/chat/customer_list/chat', { isGroup: 1, groupId })
    await app.tap('发布商品')
  }
  await begin(12)
  await app.type('请输入描述（选填）', '十二群专用价')
  await begin(8)
  await expect(description).toHaveValue('')
  await begin(12)
  await expect(description).toHaveValue('十二群专用价')
})

test('a refusal that comes after somebody has left names its form', async ({ app, server }) => {
  const person = server.world.person('何以川')
  await app.isSignedInAs(person)
  await app.open('/pages/users/user_setting/index')
  await app.goTo('/pages/users/user_cash/index')
  await app.tap(/^提现至/)
  await app.tap('支付宝')
  await app.type('最低提现金额100', '120')
  await app.type('请填写您的支付宝账号', 'he@mail.example')
  const chooser = app.page.waitForEvent('filechooser')
  await app.tap('上传图片')
  await (await chooser).setFiles('server/art/avatar-he.webp')
  await expect(app.button('查看图片1')).toBeVisible()
  walletOf(server.world, person.uid).commission = 0
  const letGo = server.hold('user/extract')
  await app.tap('提现')
  await app.back()
  await app.isAt('/pages/users/user_setting/index')
  letGo()
  await app.sees('提现：可用的佣金不足')
})

test('what was typed in a public form outlives the end of the login, and goes once it is thrown away', async ({ app, server }) => {
  const person = server.world.person('何以川')
  await app.isSignedInAs(person)
  await app.open('/pages/goForm/index')
  await app.type('请填写详细需求', '64卡，三个月')
  server.revokeTokens(person.uid)
  await app.open('/pages/user/index')
  await app.sees('登录已失效，请重新登录')
  await app.open('/pages/users/user_about/index', { from: 'sys_about_us' })
  await app.goTo('/pages/goForm/index')
  await expect(app.screen.getByPlaceholder('请填写详细需求')).toHaveValue('64卡，三个月')
  await app.back()
  await app.tap('不保存，直接退出')
  await app.goTo('/pages/goForm/index')
  await expect(app.screen.getByPlaceholder('请填写详细需求')).toHaveValue('')
})
