import { test } from '../tests/app'
test('x', async ({ app, server }) => {
  await app.isSignedInAs(server.world.person('何以川'))
  await app.page.goto(server.url + '/pages/user/index')
  await app.page.waitForTimeout(1500)
  await app.page.screenshot({ path: '/tmp/dbg/a.png' })
  console.log(server.world.person('何以川').beans, await app.page.evaluate(() => document.querySelector('.page')!.textContent))
})
