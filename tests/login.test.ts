import type { Address } from '@/platform/pages'
import type { LocalServer } from '../server'
import { expect, test } from './app'
import type { App } from './app'
import { onePixelPicture } from './onePixelPicture'

/** Drags the puzzle's piece to its place, or `offset` pixels beside it. Only the server knows the place. */
async function solvePuzzle({ page }: App, server: LocalServer, offset = 0) {
  const handle = page.getByRole('slider').and(page.locator('[aria-disabled=false]'))
  await handle.hover() // waits until the sheet has stopped moving
  const maxValue = Number(await handle.getAttribute('aria-valuemax'))
  const [grip, track] = [(await handle.boundingBox())!, (await handle.locator('..').boundingBox())!]
  const [x, y] = [grip.x + grip.width / 2, grip.y + grip.height / 2]
  await page.mouse.down()
  await page.mouse.move(x + ((server.lastPuzzlePosition()! + offset) / maxValue) * (track.width - grip.width), y)
  await page.mouse.up()
}

test('a new user signs in, adds an avatar and a name, and returns to the page', async ({ app, server }) => {
  const { phone, nickname } = server.world.visitor
  await app.open('/pages/users/user_modify_phone/index')
  await app.tap('去登录')

  await app.type('输入手机号码', '12345678901')
  await app.tap('获取验证码')
  await app.expectText('请输入正确的手机号码')
  await app.type('输入手机号码', phone)
  await app.tap('获取验证码')
  await app.tap('取消')
  expect(server.calls('captcha/get')).toEqual([])

  await app.tap('获取验证码')
  await app.tap('确定')
  await solvePuzzle(app, server, 30)
  await app.expectText('没有对齐，请再试一次')
  await solvePuzzle(app, server)
  await app.expectText(/^剩余 [56]\ds$/)
  await app.tap('账号登录')
  await app.tap('忘记密码')
  await app.type('输入手机号码', phone) // the typed number is kept on every page
  await app.expectText(/^剩余 \d+s$/)
  await app.tap('立即登录')
  await app.tap('手机号登录')

  await app.type('填写验证码', '12 34')
  await app.tap('立即登录')
  await app.expectText('请输入正确的验证码')
  await app.type('填写验证码', '000000')
  await app.tap('立即登录')
  await app.expectText('验证码错误')
  await app.type('填写验证码', ` ${server.lastSmsCode(phone)} `)
  await app.tap('立即登录')

  await app.expectText('保存并继续')
  await app.back()
  await app.expectText('请先完善头像和昵称')
  await app.chooseFiles('选择头像', onePixelPicture)
  await app.type('请输入或选择微信昵称', ` ${nickname} `)
  await app.tap('保存并继续')
  await app.expectText('139 1234 5678')
  await app.expectAddress('/pages/users/user_modify_phone/index')
  await app.type('新手机号', phone)
  await app.tap('确认')
  await app.expectText('新手机号不能与当前手机号相同')
  expect(server.world.person(nickname)).toMatchObject({ phone, is_profile_complete: 1 })
})

test('a form keeps its input when the login expires', async ({ app, server }) => {
  const user = server.world.person('林晚舟')
  await app.signInAs(user)
  await app.open('/pages/users/user_modify_pwd/index')
  await app.tap('获取验证码')
  await solvePuzzle(app, server)
  await app.expectText(/^剩余 [56]\ds$/)
  await app.type('验证码', server.lastSmsCode(user.phone)!)
  await app.type('新密码', 'ddr5-64g')
  await app.type('确认新密码', 'ddr5-64g')

  const restore = server.refuse('user/password', new Response('<html>502 Bad Gateway</html>'))
  await app.tap('确认')
  await app.expectText('未收到处理结果，可能已经成功')
  await app.tap('知道了')
  restore()
  server.revokeTokens(user.uid)
  await app.tap('确认')
  await app.signInWithPassword(user)
  await app.expectAddress('/pages/users/user_modify_pwd/index')
  await app.tap('确认')
  await app.expectText('密码修改成功')
})

test('nothing of the previous user continues after another user has signed in', async ({ app, server }) => {
  const [he, gu] = [server.world.person('何以川'), server.world.person('顾南')]
  await app.signInAs(he)
  await app.open('/pages/users/user_setting/index')
  await app.goTo('/pages/chat/group_chat/create_group')
  await app.type('请输入群名称', '杭州显卡验机群')
  await app.type('自定义标签', '当面验机')
  const sendReply = server.hold('chat/group/tag/create')
  await app.tap('立即创建')
  await expect.poll(() => server.calls('chat/group/tag/create')).toHaveLength(1)
  await app.back()
  await app.tap('退出登录')
  await app.tap('退出')
  await app.expectAddress('/pages/index/newIndex')
  await app.goTo('/pages/users/login/index')
  await app.signInWithPassword(gu)
  await app.expectAddress('/pages/index/newIndex')
  sendReply()

  const chatAddress = '/pages/chat/customer_list/chat?uuid=8&autoSendText=这台还在吗' as Address
  await app.goTo(chatAddress)
  for (const [user, address] of [
    [gu, chatAddress],
    [he, '/pages/index/newIndex'],
  ] as const) {
    // A chat that opens without a login would open the login page by itself.
    await expect(app.button('表情')).toBeVisible()
    server.revokeTokens(gu.uid)
    server.cutSockets()
    await app.tap('去登录')
    await app.signInWithPassword(user)
    if (user === he) await app.tap('切换') // the chat has an unsent text by the other user
    await app.expectAddress(address)
  }
  await app.page.goForward() // the previous user's history is cleared
  await app.expectAddress('/pages/index/newIndex')
  expect(server.calls('chat/group/create')).toEqual([])
})

test('signs in with Apple after a cancelled attempt, and binds a phone number', async ({ app, server }) => {
  const user = server.world.person('顾南')
  await app.page.addInitScript(() => {
    globalThis.orvaneDevice = { platform: 'ios', osVersion: '16.4.1' }
  })
  await app.open('/pages/users/login/index')
  await app.tap('Apple 登录')
  await app.tap('确定')
  await app.tap('取消')
  await app.expectText('获取用户信息失败')
  await app.tap('Apple 登录')
  await app.tap('同意用Apple登录')

  await app.expectText('绑定手机号')
  await app.type('填写手机号码', user.phone)
  await app.tap('获取验证码')
  await solvePuzzle(app, server)
  await app.expectText(/^剩余 [56]\ds$/)
  await app.type('填写验证码', server.lastSmsCode(user.phone)!)
  await app.type('填写登录密码', 'orvane2026')
  await app.tap('确认绑定')
  await app.expectAddress('/pages/index/newIndex')
  expect([...server.world.userIdByProvider.values()]).toEqual([user.uid])
})

test('a user whose login was revoked is told to sign in again', async ({ app, server }) => {
  const he = server.world.person('何以川')
  await app.signInAs(he)
  await app.open('/pages/user/index')
  await app.expectText('1,280')
  server.revokeTokens(he.uid)
  await app.tap('首页')
  await app.expectText('登录已失效，请重新登录')
})

test("deleting the account requires transferring one's groups first, and leaves no data on the phone", async ({
  app,
  server,
}) => {
  const user = server.world.person('何以川')
  const { phone } = user
  await app.signInAs(user)
  await app.open('/pages/users/user_about/index', { from: 'the_cancellation_msg' })
  await app.tap('申请注销')
  await app.expectText('请勾选已阅读')
  await app.tap('已阅读并同意')
  await app.tap('申请注销')
  await app.expectText('您是“算力群”的群主。移交或解散该群聊后，才能注销账号。')
  await app.tap('去处理')
  await app.tap('移交群聊')
  await app.tap('陈屿')
  await app.tap(/^确定移交/)
  await app.tap('确定')
  await app.expectText('移交成功')
  await app.back()
  await app.tap('申请注销')
  await app.tap('确定')
  await app.expectText(/注销后将无法找回/)
  await app.tap('注销')
  await app.expectText('账号已注销')
  await app.expectAddress('/pages/index/newIndex')
  expect(user).toMatchObject({ nickname: '已注销用户', phone: '' })
  const stored = await app.page.evaluate(() => JSON.stringify(localStorage))
  for (const trace of ['LOGIN_STATUS', phone, '何以川']) expect(stored).not.toContain(trace)
})

test('if the deletion of an account had no reply, signing in again warns that it creates a new account', async ({
  app,
  server,
}) => {
  // With beans, the server would ask for a second confirmation.
  const user = [...server.world.people.values()].find(({ beans }) => !beans)!
  const { phone } = user
  await app.signInAs(user)
  await app.open('/pages/users/user_about/index', { from: 'the_cancellation_msg' })
  await app.tap('已阅读并同意')
  const restoreAll = [server.drop('user/cancel', 'after'), server.drop('user/info'), server.drop('user/notice/count')]
  await app.tap('申请注销')
  await app.tap('确定')
  await app.expectText('未收到处理结果，可能已经成功')
  for (const restore of restoreAll) restore()

  await app.open('/pages/users/login/index')
  await app.type('输入手机号码', phone)
  await app.type('填写验证码', '123456')
  await app.tap('立即登录')
  await app.tap('确定')
  await app.expectText(/继续登录将注册新账号/)
  await app.tap('取消')
  expect(server.calls('auth/smslogin')).toEqual([])

  // The question doesn't concern this user's account.
  await app.type('输入手机号码', server.world.person('林晚舟').phone)
  await app.tap('立即登录')
  await expect.poll(() => server.calls('auth/smslogin').length).toBe(1)
})

test('documents are readable on a phone, and other websites are blocked', async ({ app }) => {
  await app.open('/pages/users/agreement_rules/index')
  await app.tap('隐私政策')
  const card = app.page.frameLocator('iframe').locator('.info-card', { hasText: '剪贴板' })
  await expect(card.locator('.info-row').last()).toHaveText('关闭后的影响未涉及')

  await app.open('/pages/annex/web_view/index', { url: 'https://example.com/' })
  await app.expectText('链接不安全，已拦截')
  await expect(app.page.locator('iframe')).toHaveCount(0)
})
