import type { Address, QueryOf } from '@/platform/pages'
import { addressesOf } from '../server/world/addresses'
import { walletOf } from '../server/world/wallet'
import { expect, test } from './app'
import type { App } from './app'

/** A form that the user leaves while it is being sent, and opens again. */
interface Form {
  /** For the title of the test. */
  name: string
  /** Name of the signed-in user. 何以川 by default. */
  user?: string
  address: Address
  query?: QueryOf<Address>
  /** Button that shows the form. */
  openButton?: string | RegExp
  /** Back doesn't close a sheet while it is being sent. */
  isSheet?: true
  /** Texts by their placeholders. */
  texts: Record<string, string>
  /** Buttons to tap after typing, in this order. */
  taps?: (string | RegExp)[]
  picture?: true
  submitButton: string
  /** The page is covered while the form is being sent. */
  hasCover?: true
  /** Path of the request that mustn't be sent twice. */
  call: string
  successText: string | RegExp
}

const PHONE = '13805712086'

const forms: Form[] = [
  {
    name: 'a withdrawal',
    address: '/pages/users/user_cash/index',
    texts: {
      最低提现金额100: '120',
      请输入持卡人姓名: '何以川',
      请填写卡号: '6222021208003571246',
      请输入支行信息: '科技园支行',
    },
    taps: [/^银行请选择/, '确定'],
    submitButton: '提现',
    call: 'user/extract',
    successText: '提现申请已提交',
  },
  {
    name: 'a transfer to the balance',
    address: '/pages/users/user_payment/index',
    openButton: '佣金转入',
    texts: { '0.00': '26.80' },
    submitButton: '立即转入',
    call: 'user/brokerage/transfer',
    successText: '转入成功',
  },
  {
    name: 'a new address',
    address: '/pages/users/user_address/index',
    texts: { 请输入姓名: '何以川', 请输入联系电话: PHONE, 请填写具体地址: '墨玉南路 890 号' },
    taps: ['请选择地址', '上海市', '上海市', '嘉定区', '安亭镇'],
    submitButton: '立即保存',
    call: 'user/address/save',
    successText: '保存成功',
  },
  {
    name: 'an address',
    address: '/pages/users/user_address/index',
    query: { id: 6 },
    texts: { 请填写具体地址: '墨玉南路 890 号' },
    submitButton: '立即保存',
    call: 'user/address/save',
    successText: '保存成功',
  },
  {
    name: 'new billing details',
    address: '/pages/users/user_invoice_form/index',
    texts: {
      请填写企业名称: '以川智算',
      请填写纳税人识别号: '91330106MA2CDE1234',
      电子发票发到这里: 'he@mail.example',
    },
    submitButton: '保存',
    call: 'invoice/save',
    successText: '保存成功',
  },
  {
    name: 'a new group',
    address: '/pages/chat/group_chat/create_group',
    texts: { 请输入群名称: '杭州显卡验机群', 自定义标签: '当面验机' },
    submitButton: '立即创建',
    hasCover: true,
    call: 'chat/group/create',
    successText: '创建成功',
  },
  {
    name: "a group's announcement",
    address: '/pages/chat/group_chat/edit_group_info',
    query: { type: 'announcement', groupId: 12 },
    texts: { 请输入群公告: '周五停电' },
    submitButton: '发布',
    hasCover: true,
    call: 'chat/group/notice/create',
    successText: '保存成功',
  },
  {
    name: 'a complaint',
    address: '/pages/chat/group_chat/report_group',
    query: { groupId: 12 },
    texts: { '请详细描述问题，以便我们更快核实处理': '反复刷屏' },
    taps: ['诈骗欺诈'],
    submitButton: '提交投诉',
    call: 'chat/report',
    successText: '投诉已提交',
  },
  {
    name: "a shop's name for a customer",
    user: '陈屿',
    address: '/pages/chat/customer_info/index',
    query: { uid: 7, mer_id: 3 },
    texts: { 请输入: '老主顾' },
    submitButton: '确认',
    call: 'service/customer/mark',
    successText: '保存成功',
  },
  {
    name: 'a nickname',
    address: '/pages/users/user_nickname/index',
    texts: { 请输入或选择微信昵称: '以川' },
    submitButton: '确认修改',
    call: 'user/info/edit',
    successText: '修改成功！',
  },
  {
    name: "a user's introduction",
    address: '/pages/users/user_desc/index',
    texts: { '输入个人简介(限85个字符以内)': '只做整机' },
    submitButton: '确认修改',
    call: 'user/info/edit',
    successText: '修改成功！',
  },
  {
    name: 'feedback',
    address: '/pages/users/feedback/index',
    texts: { 请输入文字: '价格页打不开', 请填写您的姓名: '何以川' },
    submitButton: '提交反馈',
    call: 'feedback/create',
    successText: '反馈提交成功',
  },
  {
    name: 'a request for computing power',
    address: '/pages/goForm/index',
    texts: { 请输入姓名: '何以川', 请输入联系方式: PHONE, 请输入公司名称: '以川智算' },
    submitButton: '提交',
    call: 'user/records/create',
    successText: '提交成功',
  },
  {
    name: 'a quote for a market product',
    address: '/pages/trends/detail',
    query: { code: 'A100P' },
    openButton: /^我要报价/,
    isSheet: true,
    texts: { 含税价格: '92500' },
    taps: [/^质保/, '确定'],
    submitButton: '提交',
    call: 'viz/user/market/products/A100P/quotes',
    successText: '报价已提交',
  },
  {
    name: 'a new market product',
    address: '/pages/trends/index',
    openButton: '录入产品',
    isSheet: true,
    texts: { 请输入产品名称: 'B300', 请输入含税价格: '92500' },
    taps: [/^品牌/, '确定', /^产品状态/, '确定'],
    submitButton: '提交',
    call: 'viz/user/market/product-entries',
    successText: '录入成功，请等待系统审核',
  },
  {
    name: 'a refund',
    address: '/pages/users/refund/confirm',
    query: { order_id: 907, order_product_id: '90700', type: 1, refund_type: 1 },
    texts: { '填写备注信息，100字以内': '拍错了' },
    taps: [/^退款原因/, '确定'],
    submitButton: '申请退款',
    call: 'refund/create/907',
    successText: '申请已提交',
  },
  {
    name: 'an exchange for points',
    address: '/pages/points_mall/integral_order',
    query: { cartId: '308-1-30801' },
    texts: { '请添加备注（150字以内）': '工作日送货' },
    submitButton: '立即兑换',
    hasCover: true,
    call: 'points/order/create',
    successText: '兑换成功',
  },
  {
    name: 'a prediction',
    address: '/pages/trends/index',
    openButton: '发起新预测',
    isSheet: true,
    texts: { 输入您预测的价格: '225000' },
    taps: [/^产品/, '确定', /^截止日期/, '确定'],
    submitButton: '发起预测',
    call: 'viz/user/market/predictions',
    successText: '发起预测成功',
  },
  {
    name: 'a quote on an inquiry',
    address: '/pages/business/order-hall/detail',
    query: { card_id: 8001 },
    openButton: /^立即报价/,
    isSheet: true,
    texts: { '请输入报价金额，默认含税': '2150000', 请输入可供应数量: '2' },
    submitButton: '提交报价',
    call: 'chat/group/supply/v2/order-hall/quote/create',
    successText: '报价已提交',
  },
  {
    name: 'a second-hand offer',
    address: '/pages/trade/goods/index',
    texts: {
      请填写商品标题: 'RTX 4070 一张',
      请填写商品描述: '只玩过几次游戏',
      请输入商品价格: '3600',
      请输入联系方式: PHONE,
    },
    picture: true,
    taps: ['省份', '上海市', '上海市', '九九新', '功能完好', /^商品分类/, '显卡', 'RTX 40 系'],
    submitButton: '发布',
    call: 'second/hand/my/product/save',
    successText: '发布成功，请等待审核',
  },
  {
    name: 'a wish',
    address: '/pages/trade/buy/index',
    query: { id: 203 },
    texts: { 请填写求购商品描述: '自用' },
    submitButton: '保存',
    call: 'second/hand/my/wanttobuy/save',
    successText: /发布成功|保存成功/,
  },
  {
    name: 'a post',
    address: '/pages/plantGrass/plant_release/index',
    query: { type: 'text' },
    texts: { '分享你的想法...': '先验后收。' },
    submitButton: '发布',
    hasCover: true,
    call: 'community/post/create',
    successText: /审核|发布成功/,
  },
  {
    name: 'a new category of a shop',
    address: '/pages/product/storeClassification/addStoreClass',
    query: { mer_id: 7 },
    texts: { 请输入分类: '散热' },
    submitButton: '确定',
    call: 'merchant/7/category/save',
    successText: '保存成功',
  },
  {
    name: 'a template for variants',
    address: '/pages/product/addGoods/specificationProperties',
    query: { mer_id: 7, id: 1 },
    texts: { 请输入模板名称: '容量和频率' },
    submitButton: '保存',
    call: 'merchant/7/attr/save',
    successText: '保存成功',
  },
  {
    name: 'a freight template',
    address: '/pages/product/addGoods/addFreightTemplate',
    query: { mer_id: 7, id: 1 },
    texts: { 填写模板名称: '小件快递' },
    submitButton: '保存',
    call: 'merchant/7/shipping/save',
    successText: '保存成功',
  },
  {
    name: 'prices of a product',
    address: '/pages/product/addGoods/modifyPrice',
    query: { mer_id: 7, product_id: 5 },
    texts: { 售价: '25999' },
    submitButton: '保存',
    call: 'merchant/7/product/update/5',
    successText: '保存成功',
  },
]

/** On a bad line (`BAD_LINE=1`), options and the user's own data arrive with the second attempt. */
const waitForReplies = ({ page }: App) => (process.env.BAD_LINE ? page.waitForTimeout(1000) : undefined)

async function fill(app: App, { texts, picture, taps = [] }: Form) {
  for (const [placeholder, text] of Object.entries(texts)) await app.type(placeholder, text)
  if (picture) {
    await app.chooseFiles('添加图片', 'server/art/avatar-he.webp')
    await expect(app.button('查看图片1')).toBeVisible()
  }
  for (const button of taps) {
    await waitForReplies(app)
    await app.tap(button)
  }
}

for (const form of forms) {
  const {
    name,
    user = '何以川',
    address,
    query,
    openButton,
    isSheet,
    texts,
    submitButton,
    hasCover,
    call,
    successText,
  } = form
  test(`${name}: sent once, although the user leaves the form meanwhile and opens it again`, async ({
    app,
    server,
  }) => {
    await app.signInAs(server.world.person(user))
    await app.open('/pages/users/user_setting/index')
    await waitForReplies(app)
    await app.goTo(address, query)
    if (openButton) await app.tap(openButton)
    await fill(app, form)
    const typedText = Object.values(texts)[0]!
    // The same path can also have a list.
    const sent = () => server.calls(call).filter(fields => JSON.stringify(fields).includes(typedText))
    // After 6 seconds the app looks for the result, and closes the form if there is one.
    const release = server.hold(call, 'before')
    await app.tap(submitButton)
    await expect.poll(sent).toHaveLength(1)

    if (hasCover) await app.tap('后台继续')
    await app.back()
    if (!isSheet) {
      await app.expectAddress('/pages/users/user_setting/index')
      await app.goTo(address, query)
      if (openButton) await app.tap(openButton)
    }
    const busyButton = app.screen.locator('[aria-busy=true]')
    await expect(busyButton).toBeVisible()
    await busyButton.dispatchEvent('click')

    release()
    await app.expectText(successText)
    await expect(busyButton).toHaveCount(0)
    await expect
      .poll(() =>
        app.screen
          .locator('input, textarea')
          .evaluateAll((fields, text) => fields.some(field => (field as HTMLInputElement).value === text), typedText),
      )
      .toBe(false)
    expect(sent()).toHaveLength(1)
  })
}

test('after a refusal, a form that was opened again still has all input, and sends it', async ({ app, server }) => {
  const form = forms[0]!
  const user = server.world.person('何以川')
  await app.signInAs(user)
  await app.open('/pages/users/user_setting/index')
  await app.goTo(form.address)
  await fill(app, form)
  const { commission } = walletOf(server.world, user.uid)
  walletOf(server.world, user.uid).commission = 0
  const release = server.hold(form.call)
  await app.tap(form.submitButton)
  await expect.poll(() => server.calls(form.call)).toHaveLength(1)
  walletOf(server.world, user.uid).commission = commission // the held reply is already a refusal
  await app.back()
  await app.goTo(form.address)
  await expect(app.screen.getByPlaceholder('请填写卡号')).not.toHaveValue('') // it is never stored on the phone
  release()
  await app.expectText(/可用的佣金不足/)
  await app.tap(form.submitButton)
  await app.expectText(form.successText)
  expect(server.calls(form.call)).toMatchObject([{ extract_price: '120' }, { extract_price: '120' }])
})

test('what was typed while a form was being sent stays, in the same form or after opening it again', async ({
  app,
  server,
}) => {
  await app.signInAs(server.world.person('何以川'))
  await app.open('/pages/users/user_setting/index')
  await app.goTo('/pages/users/user_address/index', { id: 6 })
  const detail = app.screen.getByPlaceholder('请填写具体地址')
  const save = async (text: string) => {
    await detail.fill(text)
    const release = server.hold('user/address/save')
    const count = server.calls('user/address/save').length
    await app.tap('立即保存')
    await expect.poll(() => server.calls('user/address/save')).toHaveLength(count + 1)
    return release
  }
  let release = await save('墨玉南路 890 号')
  await detail.fill('墨玉南路 890 号 3 楼')
  release()
  await app.expectText('保存成功')
  await expect(detail).toHaveValue('墨玉南路 890 号 3 楼')

  release = await save('墨玉南路 891 号')
  await app.back()
  await app.goTo('/pages/users/user_address/index', { id: 6 })
  await detail.fill('墨玉南路 891 号 3 楼')
  await app.back()
  await app.expectAddress('/pages/users/user_setting/index')
  await app.releaseReply('user/address/save', release)
  await app.goTo('/pages/users/user_address/index', { id: 6 })
  await expect(detail).toHaveValue('墨玉南路 891 号 3 楼')
  await app.tap('立即保存')
  await app.expectAddress('/pages/users/user_setting/index')
  expect(addressesOf(server.world, 7).find(({ address_id }) => address_id === 6)!.detail).toBe('墨玉南路 891 号 3 楼')
})

test('saving one product leaves the form of another open', async ({ app, server }) => {
  await app.signInAs(server.world.person('何以川'))
  await app.open('/pages/users/user_setting/index')
  await app.goTo('/pages/product/addGoods/index', { mer_id: 7, product_id: 126 })
  await app.type('请输入商品名称', 'DDR5 内存条，整箱')
  await app.tap('下一步')
  const release = server.hold('merchant/7/product/update/126')
  await app.tap('提交')
  await expect.poll(() => server.calls('merchant/7/product/update/126')).toHaveLength(1)
  await app.back()
  await app.back()
  await app.goTo('/pages/product/addGoods/index', { mer_id: 7, product_id: 5 })
  await app.type('请输入商品名称', 'RTX 4090D 24G 涡轮')
  release()
  await app.expectText('提交成功')
  await expect(app.screen.getByPlaceholder('请输入商品名称')).toHaveValue('RTX 4090D 24G 涡轮')
  await expect(app.page.getByText('保存草稿并退出')).toHaveCount(0)
})

for (const [place, address, query, openButton, placeholder, call] of [
  ['a post', '/pages/plantGrass/plant_detail/index', { id: 2 }, undefined, '谈谈你的看法', 'community/reply/create/2'],
  ['a listing', '/pages/trade/goodsdetail/index', { id: 101 }, /留言/, '请输入留言~', 'second/hand/comment/add/101'],
] as const) {
  test(`a comment on ${place} is sent once, and what is typed meanwhile stays`, async ({ app, server }) => {
    await app.signInAs(server.world.person('程小满'))
    await app.open('/pages/users/user_setting/index')
    const field = app.screen.getByPlaceholder(placeholder)
    const openField = async () => {
      await app.goTo(address, query)
      if (openButton) await app.tap(openButton)
    }
    await openField()
    await field.fill('可以当面验机吗')
    const release = server.hold(call)
    await app.tap('发送')
    await expect.poll(() => server.calls(call)).toHaveLength(1)
    if (openButton) {
      await app.back() // closes the sheet
      await app.expectAddress(address, `id=${query.id}`) // the browser's history has returned to the page
    }
    await app.goTo('/pages/users/user_setting/index')
    await openField()
    await expect(field).toHaveValue('可以当面验机吗')
    await app.screen.locator('[aria-busy=true]').dispatchEvent('click')
    await field.fill('可以当面验机吗 包邮吗')
    release()
    await expect(field).toHaveValue('包邮吗')
    expect(server.calls(call)).toHaveLength(1)
  })
}
