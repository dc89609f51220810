import type { LocalServer } from '../server'
import { expect, test } from './app'
import type { App } from './app'
import { onePixelPicture } from './onePixelPicture'

/** Cumulative layout shift since the page was opened. */
const getLayoutShift = ({ page }: App) =>
  page.evaluate(() => {
    const observer = new PerformanceObserver(() => {})
    observer.observe({ type: 'layout-shift', buffered: true })
    return observer.takeRecords().reduce((sum, entry) => sum + (entry as unknown as { value: number }).value, 0)
  })

const getStored = ({ page }: App, ...keys: string[]) =>
  page.evaluate(names => names.map(name => localStorage.getItem(name)), keys)

test('shows the tab to visitors, who sign in for personal pages', async ({ app, server }) => {
  await app.open('/pages/user/index')
  await app.expectText('请点击登录')
  await app.expectText('0%')
  await app.expectNoText('个人标签')
  await expect(app.button('设置')).toHaveCount(0)
  expect(server.calls('user/info')).toEqual([])

  await app.tap('官方客服')
  await app.expectText('立即登录')
  await app.back()
  await app.expectAddress('/pages/user/index')

  await app.tap('浏览记录')
  await app.signInWithPassword(server.world.person('何以川'))
  await app.expectAddress('/pages/users/browsingHistory/index')
  await app.back()
  await app.expectText('何以川')
  await app.expectText('我的群聊')
})

for (const isInGroup of [true, false]) {
  test(`nothing moves while the tab loads, for a user ${isInGroup ? 'with' : 'without'} groups`, async ({
    app,
    server,
  }) => {
    const groups = [...server.world.groups.values()]
    const person = [...server.world.people.values()].find(
      ({ uid }) => groups.some(({ members }) => members.has(uid)) === isInGroup,
    )!
    await app.signInAs(person)
    // The cards below the groups wait for them, but only for a second, which may be over before this test releases the
    // reply.
    await app.page.addInitScript(() => {
      const { setTimeout } = window
      Object.assign(window, {
        setTimeout: (run: () => void, delay?: number, ...args: []) =>
          setTimeout(run, delay === 1000 ? 30_000 : delay, ...args),
      })
    })
    const heldReplies = ['chat/group/my/list', 'user/info', 'viz/user/compute-beans'].map(
      path => [path, server.hold(path)] as const,
    )
    await app.open('/pages/user/index')
    await app.expectText('个人中心')
    for (const [path, release] of heldReplies) await app.releaseReply(path, release)
    await app.expectText('电商订单')
    await app.expectText(person.nickname)
    expect(await getLayoutShift(app)).toBeLessThan(0.02)
  })
}

test('selects and adds tags up to the limits, and saves them', async ({ app, server }) => {
  const he = server.world.person('何以川')
  await app.signInAs(he)
  await app.open('/pages/user/index')
  await app.tap('编辑')
  await app.tap('配件')
  await app.tap('显卡')

  for (const [typed, message] of [
    ['gpu 整机', '已选择“GPU整机”'],
    ['  ', '请输入标签'],
  ] as const) {
    await app.type('输入自定义标签', typed)
    await app.tap('添加')
    await app.expectText(message)
  }
  for (const name of ['GPU', '液冷', '光模块']) {
    await app.type('输入自定义标签', name)
    await app.tap('添加')
  }
  await app.tap('上海')
  await app.expectText('最多选择8个标签')
  await app.tap('移除杭州')
  await app.type('输入自定义标签', '第四个')
  await app.tap('添加')
  await app.expectText('最多添加3个自定义标签')

  const restore = server.drop('user/profile/tag/save')
  await app.tap('保存标签')
  await app.expectText('保存失败')
  restore()
  await app.tap('保存标签')
  await app.expectText('保存成功')
  expect(server.calls('user/profile/tag/save').at(-1)).toEqual({
    tags: [
      { tag_id: 1 },
      { tag_id: 3 },
      { tag_id: 7 },
      { tag_id: 2 },
      ...['GPU', '液冷', '光模块'].map(name => ({ name, color: '#ff6b3a' })),
    ],
  })
  await app.expectText('液冷')
  // By the tab, the editor, and before each attempt to save. Those without a page look up a lost reply.
  expect(server.calls('user/profile/tag/edit').filter(({ page }) => page)).toHaveLength(4)
})

test('changes the nickname, and switches to another account without keeping data of the first', async ({
  app,
  server,
}) => {
  const [he, other] = [server.world.person('何以川'), server.world.person('川行算力')]
  await app.signInAs(he)
  await app.open('/pages/user/index')
  await app.expectText('GPU整机')
  await app.tap('何以川')

  await app.tap(/^昵称/)
  await app.type('请输入或选择微信昵称', ' 何以川 ')
  await app.tap('确认修改')
  await app.expectText('新昵称不能与当前昵称相同！')
  await app.type('请输入或选择微信昵称', '川上')
  await app.tap('确认修改')
  await app.expectText('修改成功！')
  await app.expectAddress('/pages/users/user_info/index')
  await app.expectText('川上')

  await app.tap('使用账号')
  await expect(app.screen.locator('.ui-row').filter({ hasText: 'ID号' })).toHaveText(`ID号${other.uid}`)
  await expect(app.page.getByText('正在切换中')).toBeHidden()
  expect(await getStored(app, 'UID')).toEqual([String(other.uid)])
  for (const [storedUser] of [await getStored(app, 'USER_INFO'), await getStored(app, 'userInfo')])
    expect(storedUser).toContain('川行算力')

  await app.back()
  await app.expectText('川行算力')
  await app.expectText('21') // likes
  await app.expectNoText('川上')
  await expect(app.button('消息').locator('.ui-badge')).toHaveCount(0)
  await app.page.reload()
  await app.expectText('川行算力')
})

test('keeps the draft of the profile on the phone, but not the number of an identity card', async ({ app, server }) => {
  await app.signInAs(server.world.person('何以川'))
  await app.page.route('**/api/user/info', async route => {
    const reply = (await (await route.fetch()).json()) as { data: { extend_info: object[] } }
    // A question that operators can add.
    const question = {
      field: 'id_number',
      title: '身份证号',
      type: 'id_card',
      msg: '合同备案用',
      is_require: 0,
      value: '',
    }
    reply.data.extend_info.push(question)
    await route.fulfill({ json: reply })
  })
  await app.open('/pages/users/user_info_form/index')
  await app.type('合同备案用', '330106199208150037')
  await app.type('请填写公司全称', '以川智算')
  await expect.poll(() => getStored(app, 'form_profile_own')).toEqual([expect.stringContaining('以川智算')])
  expect(await app.page.evaluate(() => JSON.stringify([localStorage, sessionStorage, history.state]))).not.toContain(
    '330106',
  )
})

test("doesn't offer the accounts of the previous phone number any more", async ({ app, server }) => {
  const phone = '13900008888'
  await app.signInAs(server.world.person('何以川'))
  await app.open('/pages/users/user_info/index')
  await expect(app.button('使用账号')).toBeVisible()
  await app.tap(/^手机号码/)
  server.world.smsCodes.set(phone, { code: '123456', sentAt: server.world.now(), tries: 0 })
  await app.type('新手机号', phone)
  await app.type('验证码', '123456')
  const release = server.hold('user/accounts')
  await app.tap('确认')
  await app.expectText('139 0000 8888')
  await expect(app.button('使用账号')).toHaveCount(0)
  release()
  await app.expectText('当前账号')
  await expect(app.button('使用账号')).toHaveCount(0)
})

test("doesn't offer to save an introduction that couldn't be loaded", async ({ app, server }) => {
  const he = server.world.person('何以川')
  await app.signInAs(he)
  await app.open('/pages/users/user_setting/index')
  // When the chat connects, what has failed loads again by itself.
  await expect.poll(() => server.countSockets(he.uid)).toBe(1)
  const restore = server.refuse('user/info', { status: 200, data: null })
  await app.goTo('/pages/users/user_desc/index')
  await app.expectText('加载失败')
  await expect(app.button('确认修改')).toHaveCount(0)
  restore()
  await app.loadAgain()
  await expect(app.screen.getByRole('textbox')).toHaveValue(he.user_desc)
})

test('shows the old avatar again when the new one is refused', async ({ app, server }) => {
  await app.signInAs(server.world.person('何以川'))
  await app.open('/pages/users/user_info/index')
  const picture = app
    .button('更换头像')
    .getByRole('img', { includeHidden: true })
    .or(app.button('更换头像').locator('img'))
  const pdf = { name: 'quote.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF-1.7') }
  await app.chooseFiles('更换头像', pdf)
  await app.expectText('无法识别这个文件，请选择 JPG 或 PNG 图片')

  const restore = server.refuse('user/info/edit', '头像未通过审核')
  await app.chooseFiles('更换头像', onePixelPicture)
  await app.expectText('头像未通过审核')
  await expect(picture.first()).toHaveAttribute('src', '/art/avatar-he.webp')
  restore()
  await app.chooseFiles('更换头像', onePixelPicture)
  await app.expectText('修改成功')
  await expect(picture.first()).toHaveAttribute('src', /^\/uploads\//)
})

async function signOut(app: App) {
  await app.tap('退出登录')
  await app.tap('退出')
}

async function expectSignedOut(app: App, server: LocalServer) {
  await app.expectAddress('/pages/index/newIndex')
  expect(await getStored(app, 'LOGIN_STATUS', 'UID', 'USER_INFO', 'userInfo')).toEqual([null, null, null, null])
  expect(server.world.logins.size).toBe(0)
  await app.open('/pages/user/index')
  await app.expectText('请点击登录')
}

test('offers the policy and the consent on the home page after the consent was withdrawn', async ({ app, server }) => {
  await app.signInAs(server.world.person('何以川'))
  await app.open('/pages/user/index')
  await app.tap('设置')
  await app.tap('撤回隐私同意')
  await app.tap(app.page.getByRole('dialog').getByRole('button', { name: '撤回' }))
  await app.expectText('已撤回')
  await app.back()
  await app.tap('首页')
  await app.tap('去同意')
  await app.tap('《隐私政策》')
  await app.expectAddress('/pages/users/privacy/index', 'type=3')
  await app.back()
  await app.tap('同意并继续')
  await app.expectNoText('您已撤回隐私同意')
  expect(await getStored(app, 'privacyStatus')).toEqual(['true'])
})

test("signs out after a failed attempt, and removes the user's data", async ({ app, server }) => {
  await app.signInAs(server.world.person('何以川'))
  await app.open('/pages/users/user_setting/index')
  const restore = server.drop('auth/logout')
  await signOut(app)
  await app.expectText('退出失败，请重试')
  restore()
  await signOut(app)
  await expectSignedOut(app, server)
})

test('signs out although the login has expired on the server', async ({ app, server }) => {
  const he = server.world.person('何以川')
  await app.signInAs(he)
  await app.open('/pages/users/user_setting/index')
  await app.expectText('退出登录')
  server.hold('user/notice/count') // its reply would end the login in the app
  server.revokeTokens(he.uid)
  await signOut(app)
  await expectSignedOut(app, server)
})

test('sends feedback with a picture, and lists it in the records', async ({ app, server }) => {
  await app.signInAs(server.world.person('何以川'))
  await app.open('/pages/users/feedback/index')
  await app.tap('投诉举报')
  await app.expectText('投诉说明')
  await app.tap('提交反馈')
  await app.expectText('请输入反馈内容')
  await app.type('请输入文字', '收款后一直没有发货')
  await app.type('请填写您的姓名', '何以川')
  await app.type('请填写您的电话或邮箱', 'he@chuanxing.com')
  await app.chooseFiles('添加图片', onePixelPicture)
  await app.expectText('1/6')
  await app.tap('提交反馈')
  await app.expectText('反馈提交成功')
  await app.tap('我知道了')
  expect(server.world.feedback.at(-1)).toMatchObject({
    cate_name: '投诉举报/虚假现货或报价',
    images: [expect.stringMatching(/^\/uploads\//)],
  })
  await app.tap('反馈记录')
  await app.tap(/收款后一直没有发货/)
  await app.expectText('我们正在处理，回复后会显示在这里')
})
