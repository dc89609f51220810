import type { Address, QueryOf } from '@/platform/pages'
import type { LocalServer } from '../server'
import { addressesOf } from '../server/world/addresses'
import { cartOf } from '../server/world/cart'
import { postsOf } from '../server/world/community'
import { couponsOf } from '../server/world/coupons'
import { goodsOf } from '../server/world/goods'
import { invoicesOf } from '../server/world/invoices'
import { findOrder, purchasesOf } from '../server/world/orders'
import { elsewhere } from '../server/world/supply'
import { findListing, listingsOf } from '../server/world/trade'
import { ledgerOf, walletOf } from '../server/world/wallet'
import { expect, test } from './app'
import type { App } from './app'

/** A request that succeeds on the server, while its response is lost. */
interface Deed {
  /** Describes the action in the test's title. */
  deed: string
  /** Name of the user. 何以川 by default. */
  as?: string
  at: Address
  query?: QueryOf<Address>
  /** Path of the request whose response is lost. */
  call: string
  does: (app: App, server: LocalServer) => Promise<unknown>
  /** The text that the app shows. It must not report a failure. */
  reads: string | RegExp
  /** Whether the server has the result exactly once. */
  isSo: (server: LocalServer) => boolean | undefined
}

const deeds: Deed[] = [
  {
    deed: 'an address goes',
    at: '/pages/users/user_address_list/index',
    call: 'user/address/delete/6',
    does: app => app.tap(app.screen.getByRole('button', { name: '删除' }).nth(1)),
    reads: '删除成功',
    isSo: ({ world }) => addressesOf(world, 7).map(({ address_id }) => address_id).join() === '5,7',
  },
  {
    deed: 'an address is corrected',
    at: '/pages/users/user_address/index',
    query: { id: '6' },
    call: 'user/address/save',
    async does(app) {
      await app.type('请填写具体地址', '墨玉南路 890 号')
      await app.tap('立即保存')
    },
    reads: '保存成功',
    isSo: ({ world }) => addressesOf(world, 7).filter(({ detail }) => detail === '墨玉南路 890 号').length === 1,
  },
  {
    deed: 'an invoice is written down',
    at: '/pages/users/user_invoice_form/index',
    call: 'invoice/save',
    async does(app) {
      await app.tap('个人')
      await app.type('请填写姓名', '何以川')
      await app.type('电子发票发到这里', 'he@mail.example')
      await app.tap('保存')
    },
    reads: '保存成功',
    isSo: ({ world }) => invoicesOf(world, 7).filter(({ email }) => email === 'he@mail.example').length === 1,
  },
  {
    deed: 'a coupon is taken',
    at: '/pages/users/user_get_coupon/index',
    call: 'coupon/receive/1',
    does: app => app.tap(app.screen.getByRole('button', { name: '立即领取' }).first()),
    reads: '领取成功',
    isSo: ({ world }) => couponsOf(world).held.filter(({ uid, coupon_id }) => uid === 7 && coupon_id === 1).length === 1,
  },
  {
    deed: 'what came is confirmed',
    at: '/pages/order_details/index',
    query: { order_id: '905' },
    call: 'order/receive/905',
    async does(app) {
      await app.tap('确认收货')
      await app.tap('确认收货')
    },
    reads: '待评价',
    isSo: ({ world }) => findOrder(world, 7, 905).state === 3,
  },
  {
    deed: 'a product is reviewed',
    at: '/pages/users/goods_comment_con/index',
    query: { order_id: '903' },
    call: 'reply/90300',
    does: app => app.tap('提交评价'),
    reads: '评价成功',
    isSo: ({ world }) => findOrder(world, 7, 903).state === 4,
  },
  {
    deed: 'an order is cancelled',
    at: '/pages/order_details/stay',
    query: { order_id: '908' },
    call: 'order/group/cancel/908',
    async does(app) {
      await app.tap('取消订单')
      await app.tap('取消订单')
    },
    reads: '订单已取消',
    isSo: ({ world }) => purchasesOf(world, 7)[0]!.cancelled,
  },
  {
    deed: 'somebody is here today',
    at: '/pages/users/user_sgin/index',
    call: 'user/sign',
    does: app => app.tap(/^立即签到/),
    reads: '今日已签到',
    isSo: ({ world }) => ledgerOf(world, 7, 'points').filter(({ title, at }) => title.includes('签到') && at >= world.begun).length === 1,
  },
  {
    deed: 'somebody becomes a distributor',
    as: '程小满',
    at: '/pages/users/distributor/index',
    call: 'user/spread/apply',
    async does(app) {
      await app.tap('我已阅读并同意分销协议')
      await app.tap('成为分销员')
    },
    reads: '当前可提现金额',
    isSo: server => server.calls('user/spread/apply').length === 1,
  },
  {
    deed: 'commission is moved to the balance',
    at: '/pages/users/user_payment/index',
    call: 'user/brokerage/transfer',
    async does(app) {
      await app.tap('佣金转入')
      await app.type('0.00', '26.80')
      await app.tap('立即转入')
    },
    reads: '转入成功',
    isSo: ({ world }) => walletOf(world, 7).commission === 30_000,
  },
  {
    deed: 'a nickname changes',
    at: '/pages/users/user_nickname/index',
    call: 'user/info/edit',
    async does(app) {
      await app.type('请输入或选择微信昵称', '以川')
      await app.tap('确认修改')
    },
    reads: '修改成功！',
    isSo: ({ world }) => world.people.get(7)!.nickname === '以川',
  },
  {
    deed: 'a product is offered',
    at: '/pages/trends/detail',
    query: { code: 'A100P' },
    call: 'viz/user/market/products/A100P/quotes',
    async does(app) {
      await app.tap(/^我要报价/)
      await app.type('含税价格', '92500')
      await app.tap(/^质保/)
      await app.tap('确定')
      await app.tap('提交')
    },
    reads: '报价已提交',
    isSo: server => server.calls('viz/user/market/products/A100P/quotes').filter(({ quote_price }) => quote_price).length === 1,
  },
  {
    deed: 'there are more of it in the cart',
    at: '/pages/order_addcart/order_addcart',
    call: 'cart/change/13',
    async does(app, server) {
      await app.tap(app.screen.locator('.line').filter({ hasText: '3.84T U.2' }).getByRole('button', { name: '增加' }))
      await expect.poll(() => server.calls('cart/lst').length).toBeGreaterThan(2)
    },
    reads: '购物数量 4',
    isSo: ({ world }) => cartOf(world, 7).find(({ cart_id }) => cart_id === 13)!.cart_num === 3,
  },
  {
    deed: 'a price is quoted in the order hall',
    at: '/pages/business/order-hall/detail',
    query: { card_id: 8001 },
    call: 'chat/group/supply/v2/order-hall/quote/create',
    async does(app) {
      await app.tap(/^立即报价/)
      await app.type('请输入报价金额，默认含税', '2150000')
      await app.type('请输入可供应数量', '2')
      await app.tap('提交报价')
    },
    reads: '报价已提交',
    isSo: ({ world }) => elsewhere.of(world).flatMap(({ quotes }) => quotes).filter(({ uid }) => uid === 7).length === 1,
  },
  {
    deed: 'somebody is asked for a price',
    at: '/pages/chat/customer_list/chat',
    query: { uuid: 9 },
    call: 'service/supply/inquiry/create',
    async does(app) {
      await app.tap('今日询价')
      await app.tap(app.page.getByRole('dialog').getByText('GPU', { exact: true }))
      await app.type('请输入型号', 'H100 80G SXM5')
      await app.tap(app.page.getByRole('dialog').getByRole('button', { name: '发送' }))
    },
    reads: '发送成功',
    isSo: server => server.calls('service/supply/inquiry/create').length === 1,
  },
  {
    deed: 'a second-hand listing is corrected',
    at: '/pages/trade/goods/index',
    query: { id: 101 },
    call: 'second/hand/my/product/save',
    async does(app) {
      await app.type('请填写商品标题', 'DDR5 64G 可拆卖')
      await app.tap('保存')
    },
    reads: '发布成功，请等待审核',
    isSo: ({ world }) => findListing(world, 'product', 101)!.title === 'DDR5 64G 可拆卖',
  },
  {
    deed: 'a second-hand listing is taken off the shelf',
    at: '/pages/users/publish_management/index',
    query: { type: 'product' },
    call: 'second/hand/my/product/status',
    async does(app) {
      await app.tap(app.screen.getByRole('button', { name: '管理' }).last())
      await app.tap('下架')
    },
    reads: '下架成功',
    isSo: ({ world }) => listingsOf(world).filter(({ kind, uid, on_shelf }) => kind === 'product' && uid === 7 && !on_shelf).length === 2,
  },
  {
    deed: 'a post is corrected',
    at: '/pages/plantGrass/plant_release/index',
    query: { id: 17 },
    call: 'community/post/update/17',
    async does(app) {
      await app.screen.getByLabel('内容', { exact: true }).fill('低价处理一批显卡。')
      await app.tap('保存')
    },
    reads: '正在审核',
    isSo: ({ world }) => postsOf(world).find(({ community_id }) => community_id === 17)!.content === '低价处理一批显卡。',
  },
  {
    deed: 'a group gets another name',
    at: '/pages/chat/group_chat/create_group',
    query: { mode: 'edit', groupId: 12 },
    call: 'chat/group/update',
    async does(app) {
      await app.type('请输入群名称', '算力租赁群')
      await app.tap('保存')
    },
    reads: '保存成功',
    isSo: ({ world }) => world.groups.get(12)!.profile.group_name === '算力租赁群',
  },
  {
    deed: 'a group is told something',
    at: '/pages/chat/group_chat/edit_group_info',
    query: { type: 'announcement', groupId: 12 },
    call: 'chat/group/notice/create',
    async does(app) {
      await app.type('请输入群公告', '周五停电')
      await app.tap('发布')
    },
    reads: '保存成功',
    isSo: ({ world }) => world.groups.get(12)!.notice?.content === '周五停电',
  },
  {
    deed: 'somebody is let into a group',
    as: '周岩',
    at: '/pages/chat/group_chat/group_apply_list',
    query: { groupId: 9 },
    call: 'chat/group/apply/audit',
    async does(app) {
      await app.tap('通过')
      await app.sees(/申请加群$/)
      await app.tap('通过')
    },
    reads: '已通过',
    isSo: ({ world }) => world.groups.get(9)!.messages.some(({ msn }) => String(msn).endsWith('加入了群聊')),
  },
  {
    deed: 'a member is put out',
    at: '/pages/chat/group_chat/group_member_select',
    query: { mode: 'remove', groupId: 12 },
    call: 'chat/group/member/remove',
    async does(app) {
      await app.tap('陈屿')
      await app.tap('移除(1)')
      await app.tap('确定')
    },
    reads: '移除成功',
    isSo: ({ world }) => !world.groups.get(12)!.members.has(9),
  },
  {
    deed: 'a product goes off the shelf',
    at: '/pages/product/goodsOnSale/index',
    query: { mer_id: 7, type: 1 },
    call: 'merchant/7/product/status/5',
    does: app => app.tap(app.screen.locator('article').filter({ hasText: 'RTX 4090D 24G' }).getByRole('button', { name: '下架' })),
    reads: '操作成功',
    isSo: ({ world }) => !goodsOf(world).products.get(5)!.is_show,
  },
  {
    deed: 'a class of a shop gets another name',
    at: '/pages/product/storeClassification/index',
    query: { mer_id: 7 },
    call: 'merchant/7/category/save',
    async does(app) {
      await app.tap('编辑配件')
      await app.type('请输入分类', '散热')
      await app.tap('确定')
      await app.sees('转接与线材')
    },
    reads: '散热',
    isSo: server => server.calls('merchant/7/category/save').length === 1,
  },
]

for (const { deed, as = '何以川', at, query, call, does, reads, isSo } of deeds) {
  test(`${deed}, and the answer gets lost`, async ({ app, server }) => {
    await app.isSignedInAs(server.world.person(as))
    await app.open(at, query)
    server.drop(call, 'after')
    await does(app, server)
    await app.sees(reads)
    await app.doesNotSee(/失败/)
    expect(isSo(server)).toBe(true)
  })
}
