import type { Address, QueryOf } from '@/platform/pages'
import type { LocalServer } from '../server'
import { addressesOf } from '../server/world/addresses'
import { cartOf } from '../server/world/cart'
import { postsOf } from '../server/world/community'
import { couponsOf } from '../server/world/coupons'
import { goodsOf } from '../server/world/goods'
import { invoicesOf } from '../server/world/invoices'
import { findOrder, purchasesOf } from '../server/world/orders'
import { hallOnlyEntries } from '../server/world/supply'
import { findListing, listingsOf } from '../server/world/trade'
import { ledgerOf, walletOf } from '../server/world/wallet'
import { expect, test } from './app'
import type { App } from './app'

/** Id of 何以川. */
const HE = 7

/** An action whose request succeeds on the server, while its reply is lost. */
interface Action {
  /** For the title of the test. */
  name: string
  /** Name of the user. 何以川 by default. */
  user?: string
  page: Address
  query?: QueryOf<Address>
  /** Path of the request whose reply is lost. */
  call: string
  run: (app: App, server: LocalServer) => Promise<unknown>
  /** The text that the app shows in spite of the lost reply. */
  successText: string | RegExp
  /** Whether the server has the result exactly once. */
  isDone: (server: LocalServer) => boolean | undefined
}

const actions: Action[] = [
  {
    name: 'deletes an address',
    page: '/pages/users/user_address_list/index',
    call: 'user/address/delete/6',
    run: app => app.tap(app.screen.getByRole('button', { name: '删除' }).nth(1)),
    successText: '删除成功',
    isDone: ({ world }) =>
      addressesOf(world, HE)
        .map(({ address_id }) => address_id)
        .join() === '5,7',
  },
  {
    name: 'edits an address',
    page: '/pages/users/user_address/index',
    query: { id: '6' },
    call: 'user/address/save',
    async run(app) {
      await app.type('请填写具体地址', '墨玉南路 890 号')
      await app.tap('立即保存')
    },
    successText: '保存成功',
    isDone: ({ world }) => addressesOf(world, HE).filter(({ detail }) => detail === '墨玉南路 890 号').length === 1,
  },
  {
    name: 'saves billing details for invoices',
    page: '/pages/users/user_invoice_form/index',
    call: 'invoice/save',
    async run(app) {
      await app.tap('个人')
      await app.type('请填写姓名', '何以川')
      await app.type('电子发票发到这里', 'he@mail.example')
      await app.tap('保存')
    },
    successText: '保存成功',
    isDone: ({ world }) => invoicesOf(world, HE).filter(({ email }) => email === 'he@mail.example').length === 1,
  },
  {
    name: 'claims a coupon',
    page: '/pages/users/user_get_coupon/index',
    call: 'coupon/receive/1',
    run: app => app.tap(app.screen.getByRole('button', { name: '立即领取' }).first()),
    successText: '领取成功',
    isDone: ({ world }) =>
      couponsOf(world).userCoupons.filter(({ uid, coupon_id }) => uid === HE && coupon_id === 1).length === 1,
  },
  {
    name: 'confirms a delivery',
    page: '/pages/order_details/index',
    query: { order_id: '905' },
    call: 'order/receive/905',
    async run(app) {
      await app.tap('确认收货')
      await app.tap('确认收货')
    },
    successText: '待评价',
    isDone: ({ world }) => findOrder(world, HE, 905).state === 3,
  },
  {
    name: 'reviews a product',
    page: '/pages/users/goods_comment_con/index',
    query: { order_id: '903' },
    call: 'reply/90300',
    run: app => app.tap('提交评价'),
    successText: '评价成功',
    isDone: ({ world }) => findOrder(world, HE, 903).state === 4,
  },
  {
    name: 'cancels an order',
    page: '/pages/order_details/stay',
    query: { order_id: '908' },
    call: 'order/group/cancel/908',
    async run(app) {
      await app.tap('取消订单')
      await app.tap('取消订单')
    },
    successText: '订单已取消',
    isDone: ({ world }) => purchasesOf(world, HE)[0]!.cancelled,
  },
  {
    name: 'checks in for today',
    page: '/pages/users/user_sgin/index',
    call: 'user/sign',
    run: app => app.tap(/^立即签到/),
    successText: '今日已签到',
    isDone: ({ world }) =>
      ledgerOf(world, HE, 'points').filter(
        ({ title, created_at }) => title.includes('签到') && created_at >= world.startedAt,
      ).length === 1,
  },
  {
    name: 'becomes a promoter',
    user: '程小满',
    page: '/pages/users/distributor/index',
    call: 'user/spread/apply',
    async run(app) {
      await app.tap('我已阅读并同意分销协议')
      await app.tap('成为分销员')
    },
    successText: '当前可提现金额',
    isDone: server => server.calls('user/spread/apply').length === 1,
  },
  {
    name: 'moves commission to the balance',
    page: '/pages/users/user_payment/index',
    call: 'user/brokerage/transfer',
    async run(app) {
      await app.tap('佣金转入')
      await app.type('0.00', '26.80')
      await app.tap('立即转入')
    },
    successText: '转入成功',
    isDone: ({ world }) => walletOf(world, HE).commission === 30_000,
  },
  {
    name: 'changes a nickname',
    page: '/pages/users/user_nickname/index',
    call: 'user/info/edit',
    async run(app) {
      await app.type('请输入或选择微信昵称', '以川')
      await app.tap('确认修改')
    },
    successText: '修改成功！',
    isDone: ({ world }) => world.people.get(HE)!.nickname === '以川',
  },
  {
    name: 'quotes a price for a market product',
    page: '/pages/trends/detail',
    query: { code: 'A100P' },
    call: 'viz/user/market/products/A100P/quotes',
    async run(app) {
      await app.tap(/^我要报价/)
      await app.type('含税价格', '92500')
      await app.tap(/^质保/)
      await app.tap('确定')
      await app.tap('提交')
    },
    successText: '报价已提交',
    isDone: server =>
      server.calls('viz/user/market/products/A100P/quotes').filter(({ quote_price }) => quote_price).length === 1,
  },
  {
    name: 'raises a quantity in the cart',
    page: '/pages/order_addcart/order_addcart',
    call: 'cart/change/13',
    async run(app, server) {
      await app.tap(app.screen.locator('.line').filter({ hasText: '3.84T U.2' }).getByRole('button', { name: '增加' }))
      await expect.poll(() => server.calls('cart/lst').length).toBeGreaterThan(2)
    },
    successText: '购物数量 4', // the number of lines in the cart, not of pieces
    isDone: ({ world }) => cartOf(world, HE).find(({ cart_id }) => cart_id === 13)!.cart_num === 3,
  },
  {
    name: 'quotes a price in the order hall',
    page: '/pages/business/order-hall/detail',
    query: { card_id: 8001 },
    call: 'chat/group/supply/v2/order-hall/quote/create',
    async run(app) {
      await app.tap(/^立即报价/)
      await app.type('请输入报价金额，默认含税', '2150000')
      await app.type('请输入可供应数量', '2')
      await app.tap('提交报价')
    },
    successText: '报价已提交',
    isDone: ({ world }) =>
      hallOnlyEntries
        .of(world)
        .flatMap(({ quotes }) => quotes)
        .filter(({ uid }) => uid === HE).length === 1,
  },
  {
    name: 'sends an inquiry to a single user',
    page: '/pages/chat/customer_list/chat',
    query: { uuid: 9 },
    call: 'service/supply/inquiry/create',
    async run(app) {
      await app.tap('今日询价')
      await app.tap(app.page.getByRole('dialog').getByText('GPU', { exact: true }))
      await app.type('请输入型号', 'H100 80G SXM5')
      await app.tap(app.page.getByRole('dialog').getByRole('button', { name: '发送' }))
    },
    successText: '发送成功',
    isDone: server => server.calls('service/supply/inquiry/create').length === 1,
  },
  {
    name: 'edits a second-hand listing',
    page: '/pages/trade/goods/index',
    query: { id: 101 },
    call: 'second/hand/my/product/save',
    async run(app) {
      await app.type('请填写商品标题', 'DDR5 64G 可拆卖')
      await app.tap('保存')
    },
    successText: '发布成功，请等待审核',
    isDone: ({ world }) => findListing(world, 'product', 101)!.title === 'DDR5 64G 可拆卖',
  },
  {
    name: 'takes a second-hand listing off the shelf',
    page: '/pages/users/publish_management/index',
    query: { type: 'product' },
    call: 'second/hand/my/product/status',
    async run(app) {
      await app.tap(app.screen.getByRole('button', { name: '管理' }).last())
      await app.tap('下架')
    },
    successText: '下架成功',
    isDone: ({ world }) =>
      listingsOf(world).filter(({ kind, uid, on_shelf }) => kind === 'product' && uid === HE && !on_shelf).length === 2,
  },
  {
    name: 'edits a post',
    page: '/pages/plantGrass/plant_release/index',
    query: { id: 17 },
    call: 'community/post/update/17',
    async run(app) {
      await app.screen.getByLabel('内容', { exact: true }).fill('低价处理一批显卡。')
      await app.tap('保存')
    },
    successText: '正在审核',
    isDone: ({ world }) =>
      postsOf(world).find(({ community_id }) => community_id === 17)!.content === '低价处理一批显卡。',
  },
  {
    name: 'renames a group',
    page: '/pages/chat/group_chat/create_group',
    query: { mode: 'edit', groupId: 12 },
    call: 'chat/group/update',
    async run(app) {
      await app.type('请输入群名称', '算力租赁群')
      await app.tap('保存')
    },
    successText: '保存成功',
    isDone: ({ world }) => world.groups.get(12)!.profile.group_name === '算力租赁群',
  },
  {
    name: 'publishes a group announcement',
    page: '/pages/chat/group_chat/edit_group_info',
    query: { type: 'announcement', groupId: 12 },
    call: 'chat/group/notice/create',
    async run(app) {
      await app.type('请输入群公告', '周五停电')
      await app.tap('发布')
    },
    successText: '保存成功',
    isDone: ({ world }) => world.groups.get(12)!.announcement?.content === '周五停电',
  },
  {
    name: 'approves a request to join a group',
    user: '周岩',
    page: '/pages/chat/group_chat/group_apply_list',
    query: { groupId: 9 },
    call: 'chat/group/apply/audit',
    async run(app) {
      await app.tap('通过')
      await app.expectText(/申请加群$/)
      await app.tap('通过')
    },
    successText: '已通过',
    isDone: ({ world }) => world.groups.get(9)!.messages.some(({ msn }) => String(msn).endsWith('加入了群聊')),
  },
  {
    name: 'removes a member from a group',
    page: '/pages/chat/group_chat/group_member_select',
    query: { mode: 'remove', groupId: 12 },
    call: 'chat/group/member/remove',
    async run(app) {
      await app.tap('陈屿')
      await app.tap('移除(1)')
      await app.tap('确定')
    },
    successText: '移除成功',
    isDone: ({ world }) => !world.groups.get(12)!.members.has(9),
  },
  {
    name: "takes a shop's product off the shelf",
    page: '/pages/product/goodsOnSale/index',
    query: { mer_id: 7, type: 1 },
    call: 'merchant/7/product/status/5',
    run: app =>
      app.tap(app.screen.locator('article').filter({ hasText: 'RTX 4090D 24G' }).getByRole('button', { name: '下架' })),
    successText: '操作成功',
    isDone: ({ world }) => !goodsOf(world).products.get(5)!.is_show,
  },
  {
    name: 'renames a category of a shop',
    page: '/pages/product/storeClassification/index',
    query: { mer_id: 7 },
    call: 'merchant/7/category/save',
    async run(app) {
      await app.tap('编辑配件')
      await app.type('请输入分类', '散热')
      await app.tap('确定')
      await app.expectText('转接与线材')
    },
    successText: '散热',
    isDone: server => server.calls('merchant/7/category/save').length === 1,
  },
]

for (const { name, user = '何以川', page, query, call, run, successText, isDone } of actions) {
  test(`${name} although the reply is lost`, async ({ app, server }) => {
    await app.signInAs(server.world.person(user))
    await app.open(page, query)
    server.drop(call, 'after')
    await run(app, server)
    await app.expectText(successText)
    await app.expectNoText(/失败/)
    expect(isDone(server)).toBe(true)
  })
}

test("a request that was still running when the app closed isn't sent again without a question", async ({
  app,
  server,
}) => {
  await app.signInAs(server.world.person('何以川'))
  const transfer = async () => {
    await app.open('/pages/users/user_payment/index')
    await app.tap('佣金转入')
    await app.type('0.00', '26.80')
    await app.tap('立即转入')
  }
  const release = server.hold('user/brokerage/transfer', 'before')
  await transfer()
  await expect.poll(() => server.calls('user/brokerage/transfer')).toHaveLength(1)
  await transfer()
  await app.expectText('刚才转入¥26.80，未收到处理结果，可能稍后成功。还要再转入¥26.80吗？')
  await app.tap('不用了')
  release()
  await expect.poll(() => walletOf(server.world, HE).commission).toBe(30_000)
  await app.tap('立即转入')
  await app.expectText('刚才已经转入¥26.80。还要再转入¥26.80吗？')
  expect(server.calls('user/brokerage/transfer')).toHaveLength(1)
})
