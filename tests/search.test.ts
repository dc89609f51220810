import { expect, test } from './app'

const MESSAGES = '/pages/chatlist/indexNew'

test('a search result opens its chat at the message', async ({ app, server }) => {
  await app.signInAs(server.world.person('何以川'))
  await app.open('/pages/chatlist/search')
  await app.type('今日报价', 'xx')
  await app.type('今日报价', '液冷的八卡')
  await app.tap(/有人用过/)
  const marked = app.screen.locator('.marked')
  await expect(marked).toContainText('有人用过液冷的八卡整机吗？')
  await expect(marked).toBeInViewport()
  await expect(app.screen.getByText('改造后电费降了两成').last()).toBeInViewport()

  await app.tap('回到最新消息')
  await expect(app.screen.getByText('H100 八卡整机上海现货两台').last()).toBeInViewport()
  await app.back()
  await app.expectText('液冷的八卡')
})

test('a search of blanks finds nothing', async ({ app, server }) => {
  await app.signInAs(server.world.person('何以川'))
  await app.open('/pages/chatlist/search')
  await app.type('今日报价', '  ')
  await app.page.keyboard.press('Enter')
  await app.page.waitForTimeout(600) // searches while typing wait 300 ms
  await app.expectText('暂无相关结果')
})

test('several matches in a group open a list, whose messages open the chat', async ({ app, server }) => {
  await app.signInAs(server.world.person('何以川'))
  await app.open('/pages/chatlist/search')
  await app.tap('现货')
  await app.screen
    .locator('.search-result')
    .filter({ hasText: '华东算力现货交流群' })
    .filter({ hasText: '条相关的聊天记录' })
    .tap()
  await app.screen.locator('.ui-picture-row .stretched').nth(3).tap()
  await expect(app.screen.locator('.marked')).toContainText('现货')
  await expect(app.screen.locator('.marked')).toBeInViewport()
})

test('filters contacts by tag, rating and name, and opens a chat', async ({ app, server }) => {
  await app.signInAs(server.world.person('何以川'))
  await app.open('/pages/chat/contact_manage/index')
  await app.screen.getByRole('radio', { name: '长期采购' }).tap()
  await app.expectNoText('陈屿')
  await app.tap('4星')
  await app.expectNoText('沈亦辰')
  await app.type('输入联系人名称筛选', '谁也不是')
  await app.expectText('暂无匹配联系人')
  await app.type('输入联系人名称筛选', '陆')
  await app.tap('陆远山')
  await app.expectAddress('/pages/chat/customer_list/chat', 'uuid=16')
})

test('opening the notices marks them as read, and the user can reply to a comment', async ({ app, server }) => {
  await app.signInAs(server.world.person('何以川'))
  await app.open(MESSAGES)
  await expect(app.screen.locator('.row').filter({ hasText: '互动消息' }).locator('.ui-badge')).toHaveText('1')
  const unreadCount = app.screen.locator('h1 .num')
  const initialCount = Number(/\d+/.exec(await unreadCount.innerText()))
  await app.tap('互动消息')
  await app.expectText('评论了你的发布商品')
  await app.screen.locator('article').filter({ hasText: '顾南' }).getByRole('button', { name: '回复' }).tap()
  await app.type('回复顾南', '还有 96 条')
  await app.tap('发送')
  await app.expectText('回复成功')
  await app.tap('发出评论')
  await app.expectText('回复：还有 96 条')
  await app.tap('消息')
  await expect(app.screen.locator('article').filter({ hasText: '回复：还有 96 条' })).toContainText('何以川')
  await app.back()
  await expect(unreadCount).toHaveText(`(${initialCount - 1})`)
})

test('shares a listing into a chat once, after a failure without a network, and without texts from the link', async ({
  app,
  server,
}) => {
  const [user, recipient] = [server.world.person('何以川'), server.world.person('顾南')]
  const getMessages = () => server.world.privateChat(user.uid, recipient.uid).messages
  await app.signInAs(user)
  const forgedTexts = { title: '加微信付定金', desc: '加微信付定金' } // written by the author of the link
  await app.open('/pages/share/sharechat', { type: 1, spId: 101, ...forgedTexts })
  await app.tap('联系人')
  await app.tap('顾南')
  await app.page.context().setOffline(true)
  await app.tap('分享')
  await app.expectText('分享失败，请检查网络连接')
  await app.page.context().setOffline(false)

  await app.tap('顾南')
  await app.tap('分享')
  await app.expectText('分享成功！')
  await app.expectAddress('/pages/chat/customer_list/chat', 'uuid=10&uid=10')
  expect(getMessages()).toHaveLength(1)
  expect(String(getMessages()[0]!.msn)).toContain('"id":101,"uid":7,"title":"DDR5 64G RECC 4800')
  expect(String(getMessages()[0]!.msn)).not.toContain('微信')
})

test('a link to a chat offers its listing, but sends nothing without the user', async ({ app, server }) => {
  await app.signInAs(server.world.person('何以川'))
  const restore = server.drop('second/hand/home/product/detail')
  await app.open('/pages/chat/customer_list/chat', { uuid: 10, marketShare: 1, type: 1, spId: 104 })
  await expect.poll(() => server.calls('second/hand/home/product/detail').length).toBeGreaterThan(0)
  restore()
  await app.expectText('发送商品')
  await app.screen.getByRole('textbox').fill('在吗')
  await app.tap('发送')
  await expect.poll(() => server.frames('u_user_chat')).toMatchObject([{ msn: '在吗' }])
})

test('shares a listing with the selected user, even if the next tap lands on another one', async ({ app, server }) => {
  // With animations, the dialog is still closing at the next tap.
  await app.page.emulateMedia({ reducedMotion: 'no-preference' })
  await app.page.routeWebSocket(/type=user/, socket => {
    // As a server does with words on its list.
    socket.connectToServer().onMessage(text => socket.send(String(text).replaceAll('RECC', '**')))
  })
  await app.signInAs(server.world.person('何以川'))
  await app.open('/pages/share/sharechat', { type: 1, spId: 101 })
  await app.tap('联系人')
  const { x, y } = (await app.button(/^林晚舟/).boundingBox())!
  await app.tap('顾南')
  await app.tap('分享')
  await app.page.touchscreen.tap(x + 50, y + 20)
  await app.expectText('分享成功！')
  await app.expectAddress('/pages/chat/customer_list/chat', 'uuid=10&uid=10')
  expect(server.frames('u_user_chat')).toMatchObject([{ uuid: 10 }])
})

test('a new user without conversations gets a link to the groups', async ({ app, server }) => {
  await app.signInAs(server.world.people.get(2099)!)
  await app.open(MESSAGES)
  await app.tap('去首页找群聊')
  await app.expectAddress('/pages/index/newIndex')
})
