import { withFinger } from '../bench/page'
import { expect, test } from './app'
import type { App } from './app'

/** A user with 1280 beans. */
const NAME = '何以川'

/** Drags a finger in steps, as on a phone. */
const drag = (app: App, from: { x: number; y: number }, to: { x: number; y: number }) =>
  withFinger(app, async touch => {
    await touch('touchStart', from)
    for (let step = 1; step <= 10; step++)
      await touch('touchMove', { x: from.x + ((to.x - from.x) * step) / 10, y: from.y + ((to.y - from.y) * step) / 10 })
    await app.page.waitForTimeout(100) // rests, so that there is no momentum
    await touch('touchEnd')
  })

test('Shows the price chart by day and by week, and after a failure the previous candles with their range', async ({
  app,
  server,
}) => {
  await app.open('/pages/trends/index')
  await app.expectText('GPU价格走势')
  await app.expectText('H100 80G SXM5')
  await expect(app.screen.getByRole('img', { name: 'GPU价格走势日线' })).toBeVisible()
  expect(server.calls('viz/market/categories/gpu/candles')).toEqual([{ range: '1y', bucket: '1d' }])

  const restore = server.drop('viz/market/categories/gpu/candles')
  await app.tap('周线')
  await app.expectText('行情数据加载失败，请稍后重试')
  await expect(app.screen.getByRole('tab', { name: '日线' })).toHaveAttribute('aria-selected', 'true')
  restore()
  const release = server.hold('viz/market/categories/gpu/candles')
  await app.tap('周线')
  await expect(app.screen.getByRole('img', { name: 'GPU价格走势日线' })).toHaveCSS('opacity', '0.4')
  await app.expectNoText('暂时无法更新')
  release()
  await expect(app.screen.getByRole('img', { name: 'GPU价格走势周线' })).toBeVisible()
  expect(server.calls('viz/market/categories/gpu/candles').at(-1)).toEqual({ range: '1y', bucket: '1w' })
})

test('Ignores replies for the previous category', async ({ app, server }) => {
  const releaseCalls = ['viz/market/home', 'viz/market/categories/gpu/candles', 'viz/market/predictions'].map(path =>
    server.hold(path),
  )
  await app.open('/pages/trends/index')
  await app.tap('内存')
  for (const release of releaseCalls) release()
  await app.expectText('DDR5 64G RECC 4800')
  await expect(app.screen.getByRole('img', { name: '内存价格走势' })).toBeVisible()
  await app.expectNoText('RTX 5090 32G')
})

test('Scrolls the chart with horizontal drags, and the page with vertical ones', async ({ app }) => {
  await app.open('/pages/trends/index')
  const chart = app.screen.getByRole('img', { name: 'GPU价格走势' })
  const { x, y } = (await chart.boundingBox())!
  await app.page.evaluate(() => document.fonts.ready)
  const getPicture = () => chart.evaluate((canvas: HTMLCanvasElement) => canvas.toDataURL())
  const getScrollTop = () => app.screen.locator('.scroller').evaluate(scroller => scroller.scrollTop)

  const newestCandles = await getPicture()
  await drag(app, { x: x + 60, y: y + 100 }, { x: x + 200, y: y + 130 })
  const olderCandles = await getPicture()
  expect(olderCandles).not.toBe(newestCandles)
  expect(await getScrollTop()).toBe(0)

  await chart.tap({ position: { x: 100, y: 100 } }) // shows the crosshair
  expect(await getPicture()).not.toBe(olderCandles)
  await app.page.waitForTimeout(320) // sooner, it would be a double tap
  await chart.tap({ position: { x: 200, y: 100 } }) // hides it
  expect(await getPicture()).toBe(olderCandles)

  await drag(app, { x: x + 60, y: y + 180 }, { x: x + 70, y: y + 40 })
  await expect.poll(getScrollTop).toBeGreaterThan(50)
})

test('Adds a product to the favourites, opens it and sends a quote', async ({ app, server }) => {
  await app.open('/pages/trends/index')
  await app.tap('加入自选：A100 80G PCIe')
  await app.expectAddress('/pages/users/login/index')
  await app.signInWithPassword(server.world.person(NAME))
  await app.expectAddress('/pages/trends/index')
  const { x, y } = (await app.button('加入自选：A100 80G PCIe').boundingBox())!
  for (const _ of ['first', 'second']) await app.page.touchscreen.tap(x + 20, y + 20) // a double tap is one tap
  await app.expectText('已添加自选')

  await app.tap('A100 80G PCIe')
  await app.expectText('已自选')
  await app.expectText('92,429')
  await app.tap('我要报价')
  await app.tap('提交')
  await app.expectText('请输入含税价格')
  await app.type('含税价格', '92500')
  await app.tap(/^质保/)
  await app.tap('3年')
  await app.tap('确定')
  await app.tap('提交')
  await app.expectText('报价已提交')
  await app.expectText('92,500')
  expect(server.calls('viz/user/market/products/A100P/quotes')).toContainEqual({
    warranty_years: 3,
    quote_price: 92_500,
  })
})

test("Shows the price in the page's address only until the server replies", async ({ app, server }) => {
  const detail = 'viz/market/products/5090'
  const release = server.hold(detail)
  await app.open('/pages/trends/detail', { code: '5090', name: 'RTX 5090 32G', price: '25,000', rate: '+900%' })
  await app.expectText('25,000')
  await app.expectNoText('当前最新价')
  release()
  await app.expectText('当前最新价')
  await app.expectText('+1.56%')
  await app.expectNoText('25,000')

  await app.open('/pages/trends/detail', { code: 'none', name: '没有的卡', price: '1', rate: '+900%' })
  await app.expectText('产品不存在')
  await app.expectNoText('+900%')
})

test("Shows the age of the prices while they can't be reloaded", async ({ app, server }) => {
  await app.installClock()
  await app.open('/pages/trends/products', { category: 'memory' })
  await app.expectText('-1.5 -1.15%')
  const restore = server.drop('viz/market/products')
  await app.page.clock.runFor(16_000)
  await app.expectText(/\d\d:\d\d 的行情，暂时无法更新/)
  restore()
  await app.page.clock.runFor(16_000)
  await app.expectNoText('暂时无法更新')
})

test("Keeps the other favourites when one is added, and doesn't show a failure as an empty list", async ({
  app,
  server,
}) => {
  await app.signInAs(server.world.person(NAME))
  const favorites = 'viz/user/market/products/favorites'
  const release = server.hold(favorites)
  await app.open('/pages/trends/index')
  await app.tap('加入自选：A100 80G PCIe')
  await app.expectText('已添加自选')
  release()
  await expect(app.button('取消自选：H100 80G SXM5')).toBeVisible()
  await expect(app.button('取消自选：A100 80G PCIe')).toBeVisible()

  const restore = server.drop(favorites)
  await app.open('/pages/trends/products', { category: 'gpu', tab: 'fav' })
  await app.expectText('自选加载失败')
  await app.expectNoText('暂无自选产品')
  restore()
  await app.loadAgain()
  await app.expectText('A100 80G PCIe')
})

test('Scrolls the predictions with a drag, and keeps the visible one after a reload', async ({ app, server }) => {
  await app.signInAs(server.world.person(NAME))
  await app.open('/pages/trends/index')
  const question = app.screen.getByRole('button', { name: /^RTX 4090 24G 含税价能否/ }).first()
  await expect(question).not.toBeInViewport()
  const { x, y } = (await app.screen
    .getByRole('button', { name: /^H100 80G SXM5 现货价能否/ })
    .first()
    .boundingBox())!
  await drag(app, { x: x + 100, y: y + 45 }, { x: x + 100, y: y + 5 })
  await expect(question).toBeInViewport({ ratio: 0.9 })
  await app.tap(/^能\s*31%/)
  await app.type('输入数量', '10')
  await app.tap('立即投入')
  await app.expectText('参与成功')
  await expect(question).toBeInViewport({ ratio: 0.9 })
  expect(server.calls('viz/user/market/predictions/2/vote')).toHaveLength(1)
})

test("Offers the products of the table for a new prediction when the full list can't be loaded", async ({
  app,
  server,
}) => {
  await app.signInAs(server.world.person(NAME))
  await app.open('/pages/trends/index')
  await app.expectText('A100 80G PCIe')
  server.drop('viz/market/products')
  await app.tap('发起新预测')
  await app.tap(/^产品/)
  await expect(app.page.getByRole('option', { name: 'A100 80G PCIe (A100P)' })).toBeVisible()
})

test('Creates a prediction for 100 beans, and stakes on another one', async ({ app, server }) => {
  const person = server.world.person(NAME)
  await app.signInAs(person)
  await app.open('/pages/trends/index')
  await app.tap('发起新预测')
  await app.expectText('1280')
  await app.tap(/^产品/)
  await app.tap('确定')
  await app.type('输入您预测的价格', '225,000')
  await app.tap(/^截止日期/)
  await app.tap('确定')
  await app.tap('发起预测')
  await app.expectText('发起预测成功')
  await app.expectText(/H100 80G SXM5.*22\.5 万元/)
  expect(server.calls('viz/user/market/predictions')[0]).toMatchObject({
    product_code: 'H100S',
    target_price: 225_000,
    target_time: expect.stringMatching(/23:59$/),
  })
  expect(person.beans).toBe(1180)

  await app.tap(/^能/)
  await app.expectText('1180')
  await app.type('输入数量', '2000')
  await app.expectText('不能超过余额数量')
  await app.type('输入数量', '10')
  await app.tap('立即投入')
  await app.expectText('参与成功')
  expect(person.beans).toBe(1170)
})

test('Sends a quote to a group, although the reply to the quote was lost', async ({ app, server }) => {
  await app.signInAs(server.world.person(NAME))
  const group = server.world.findGroup({ group_id: 15 })!
  await app.open('/pages/index/newIndex')
  await app.open('/pages/chat/group_chat/quote_list', { groupId: 15 })
  await app.tap('发送报价')
  server.drop('viz/user/market/products/H100S/quotes', 'after')
  await app.tap('发送')
  await app.expectText(group.profile.group_name)
  await app.tap('确认发送')
  await app.expectText('发送成功')
  expect(group.messages.at(-1)).toMatchObject({ uid: 7, msn_type: 11 }) // a message with a quote
})

test('After a quote was shared with another group, Back leads to the list of chats', async ({ app, server }) => {
  await app.signInAs(server.world.person(NAME))
  await app.open('/pages/chat/group_chat/quote_list', { groupId: 15 })
  await app.tap('分享报价')
  await app.tap(/^华东算力现货交流群/)
  await app.tap('确认发送')
  await expect(app.page).toHaveURL(/customer_list/) // the group's chat
  await app.back()
  await app.expectAddress('/pages/chatlist/indexNew')
})

test('Finds products and news, or shows suggestions', async ({ app, server }) => {
  await app.open('/pages/trends/search', { keyword: '4090' })
  await app.expectText('RTX 4090 24G')
  await app.expectText('资讯')
  await app.type('搜索代码/名称', 'MI300X。')
  await app.tap('搜索')
  await app.expectText('暂无结果')
  await app.expectText('猜你感兴趣')
  await app.expectNoText('代码 4090D')
  expect(server.calls('viz/market/search')).toEqual([{ q: '4090' }, { q: 'MI300X', history: '4090' }])
})

test('Shows a shared quote to a visitor, and opens the chat with its sender after the login', async ({
  app,
  server,
}) => {
  const [person, sharer] = [server.world.person(NAME), server.world.person('程小满')]
  await app.open('/pages/share/index', {
    id: 3,
    type: 'goods',
    path: 'pages/chat/group_chat/quote_share_entry',
    options: JSON.stringify({ share_uuid: sharer.uid, title: 'H100 80G SXM5', price: '21.8' }),
  })
  await app.tap('H100 80G SXM5')
  await app.expectAddress('/pages/users/login/index')
  await app.signInWithPassword(person)
  await app.expectText('程小满')
  await expect(app.screen.getByText('21.8')).toHaveCount(0)
})
