import { App, expect, test } from './app'

const PROFILE_PAGE = '/pages/user/index'

test('two tabs always have the same user', async ({ app, server }) => {
  const [he, other] = [server.world.person('何以川'), server.world.person('川行算力')]
  await app.signInAs(he)
  await app.open(PROFILE_PAGE)
  await app.expectText('杭州') // one of the user's tags
  const tab = new App(await app.page.context().newPage(), server)
  await tab.open('/pages/users/user_info/index')
  await tab.tap('使用账号')
  await expect(tab.screen.locator('.ui-row').filter({ hasText: 'ID号' })).toHaveText(`ID号${other.uid}`)

  await app.page.bringToFront()
  await app.expectText('川行算力')
  await app.expectNoText('何以川')
  await app.expectNoText('内存') // a tag that only the previous user has
  await app.expectText(String(other.like_count))

  await tab.open('/pages/users/user_setting/index')
  await tab.tap('退出登录')
  await tab.tap('退出')
  await app.expectText('请点击登录')
})

test('before a user switch, the app says what it will remove, and asks only if there is something', async ({
  app,
  server,
}) => {
  await app.signInAs(server.world.person('何以川'))
  const openChat = () => app.goTo('/pages/chat/customer_list/chat', { isGroup: '1', groupId: '12' })
  const field = app.screen.getByRole('textbox')
  await app.open('/pages/users/user_info/index')
  await openChat()
  await field.fill('这批还剩几台')
  await app.goTo('/pages/users/user_desc/index')
  await field.fill('做整机的')
  await app.back()
  await app.tap('保存草稿并退出')

  await app.tap('使用账号')
  await app.expectText('切换后，原账号未发出的聊天消息、未提交的草稿会从本机删除。')
  await app.tap('取消')
  expect(server.calls('user/accounts/switch')).toEqual([])
  await app.goTo('/pages/users/user_setting/index')
  await app.tap('退出登录')
  await app.expectText('退出后，未发出的聊天消息、未提交的草稿会从本机删除。确认退出登录?')
  await app.tap('取消')

  await openChat()
  await expect(field).toHaveText('这批还剩几台')
  await field.fill('')
  await app.goTo('/pages/users/user_desc/index')
  await field.fill(`${server.world.person('何以川').user_desc} `) // undone, but for a blank
  await app.goTo('/pages/users/user_setting/index')
  await app.tap('退出登录')
  await app.expectText('确认退出登录?')
  await app.tap('取消')
  await app.goTo('/pages/users/user_info/index')
  await app.tap('使用账号')
  await app.expectText('川行算力')
})

test("a phone that is restarted during the question about another user still has the previous one's input", async ({
  app,
  server,
}) => {
  const he = server.world.person('何以川')
  await app.signInAs(he)
  await app.open('/pages/chat/customer_list/chat', { isGroup: '1', groupId: '12' })
  const field = app.screen.getByRole('textbox')
  await field.fill('这批还剩几台')
  await expect.poll(() => app.page.evaluate(() => localStorage.chat_unsent)).toContain('这批还剩几台')
  server.revokeTokens(he.uid)
  server.cutSockets()
  await app.page.route('**/api/auth/login', async route => {
    const reply = (await (await route.fetch()).json()) as { data: { user?: object } }
    delete reply.data.user // some servers leave it out
    await route.fulfill({ json: reply })
  })
  await app.tap('去登录')
  await app.signInWithPassword(server.world.person('林晚舟'))
  await app.expectText('切换后，原账号未发出的聊天消息会从本机删除。')
  await app.page.reload()
  await app.signInWithPassword(he)
  await expect(field.filter({ hasText: '这批还剩几台' })).toBeVisible()
})

test('after the server has revoked the login, the page shows a visitor, who can sign in again', async ({
  app,
  server,
}) => {
  const he = server.world.person('何以川')
  await app.signInAs(he)
  await app.open(PROFILE_PAGE)
  await app.expectText('杭州')
  server.revokeTokens(he.uid)
  await app.expectText('请点击登录')
  await app.expectNoText('何以川')
  await app.tap('请点击登录')
  await app.signInWithPassword(he)
  await app.expectText('杭州')
})
