import { expect, test } from './app'
import { App } from './app'

const ME = '/pages/user/index'

test('two tabs always have the same user', async ({ app, server }) => {
  const [he, other] = [server.world.person('何以川'), server.world.person('川行算力')]
  await app.signInAs(he)
  await app.open(ME)
  await app.expectText('杭州')
  const tab = new App(await app.page.context().newPage(), server)
  await tab.open('/pages/users/user_info/index')
  await tab.tap('使用账号')
  await expect(tab.screen.locator('.ui-row').filter({ hasText: 'ID号' })).toHaveText(`ID号${other.uid}`)

  await app.page.bringToFront()
  await app.expectText('川行算力')
  await app.expectNoText('何以川')
  await app.expectNoText('内存')
  await app.expectText('21')

  await tab.open('/pages/users/user_setting/index')
  await tab.tap('退出登录')
  await tab.tap('退出')
  await app.expectText('请点击登录')
})

test('after the server has revoked the login, the page shows a visitor, who can sign in again', async ({ app, server }) => {
  const he = server.world.person('何以川')
  await app.signInAs(he)
  await app.open(ME)
  await app.expectText('杭州')
  server.revokeTokens(he.uid)
  await app.expectText('请点击登录')
  await app.expectNoText('何以川')
  await app.tap('请点击登录')
  await app.signInWithPassword(he)
  await app.expectText('杭州')
})
