import { expect, test } from './app'

/** A user with 1280 beans. */
const NAME = '何以川'

test('Asks before another stake when the reply to the first one was lost', async ({ app, server }) => {
  const person = server.world.person(NAME)
  await app.open('/pages/trends/prediction-list', { category: 'gpu' })
  await app.expectText('GPU产品价格预测')
  await app.tap(/^能\s*31%/)
  await app.expectAddress('/pages/users/login/index')
  await app.signInWithPassword(person)

  await app.tap(/^RTX 4090 24G/)
  await app.expectText('参与用户')
  await app.tap(/% 不能/)
  await app.expectText('1280')
  await app.tap('立即投入')
  await app.expectText('请输入数量')
  // The stake succeeds, but its reply is lost, and the log of beans can't be read.
  const restoreCalls = [
    server.drop('viz/user/market/predictions/2/vote', 'after'),
    server.drop('viz/user/compute-beans/logs'),
  ]
  await app.type('输入数量', '300')
  await app.tap('立即投入')
  await app.expectText('未收到处理结果，可能已经成功，请先到算力豆明细核对')
  for (const restore of restoreCalls) restore()
  await app.tap('知道了')
  await app.type('输入数量', '200')
  await app.tap('立即投入')
  await app.expectText('刚才已经给“不能”投入300算力豆。还要再给“不能”投入200算力豆吗？')
  await app.tap('不用了')
  await expect(app.screen.getByPlaceholder('输入数量').or(app.page.getByPlaceholder('输入数量')).first()).toHaveValue(
    '200',
  )
  await app.page.keyboard.press('Escape')
  expect(server.calls('viz/user/market/predictions/2/vote')).toEqual([{ beans: 300, side: 'no' }])
  expect(person.beans).toBe(980)
  await app.expectText(NAME)
  await expect(app.button(/% 不能/)).toHaveAttribute('aria-pressed', 'true')

  await app.back()
  await expect(app.screen.getByRole('button', { name: /% 不能/ }).nth(1)).toHaveAttribute('aria-pressed', 'true')
})

test('Refuses stakes on an expired prediction', async ({ app, server }) => {
  await app.signInAs(server.world.person(NAME))
  await app.installClock()
  await app.open('/pages/trends/prediction-detail', { id: 2 })
  await app.expectText('参与用户')
  await app.expectNoText('该预测已截止')
  await app.passTime(40 * 86_400_000) // 40 days
  await app.expectText('该预测已截止')
  await app.tap(/% 不能/)
  await app.expectText('该预测已截止，不能再投入')
  await expect(app.page.getByPlaceholder('输入数量')).toHaveCount(0)
})

test('Stakes on the trend of a category when the balance is loaded, and replies to a comment', async ({
  app,
  server,
}) => {
  const person = server.world.person(NAME)
  await app.signInAs(person)
  await app.open('/pages/trends/comments', { category: 'gpu' })
  await app.expectText('猜GPU涨跌赢算力豆')
  const restoreBalance = server.drop('viz/user/compute-beans')
  await app.tap('投入看跌')
  await app.expectText('余额获取失败')
  await app.screen.getByPlaceholder('输入数量').pressSequentially('12.5')
  await expect(app.screen.getByPlaceholder('输入数量')).toHaveValue('12.5')
  restoreBalance()
  await app.tap('重新获取')
  await app.expectText('1280')
  await app.tap('全部投入')
  await app.tap('立即投入')
  await app.expectText('看跌投入成功')
  await app.expectText('4.8w豆')
  expect(server.calls('viz/user/market/categories/gpu/predict')).toMatchObject([{ beans: 1280, side: 'bear' }])

  await app.screen.getByText('现货确实紧').locator('xpath=..').getByText('回复', { exact: true }).tap()
  await app.type('回复 陈屿', '还有几台？')
  const restore = server.refuse('viz/user/market/comments', '说得太快了，歇一歇')
  await app.tap('发送')
  await app.expectText('说得太快了，歇一歇')
  restore()
  await app.tap('发送')
  await app.expectText('评论已发送')
  await app.expectText('还有几台？')
  await app.expectText('回复 @陈屿')

  await app.tap(/% 看跌/)
  await app.expectText('GPU看跌')
  await app.expectText(NAME)
})

test('Likes an article and comments on it, and updates the list below', async ({ app, server }) => {
  await app.signInAs(server.world.person(NAME))
  await app.open('/pages/trends/news', { category: 'gpu' })
  await app.expectText(/^1\d分钟前$/)
  await app.tap(/^DDR5 服务器内存合约价/)
  await app.expectText('全部评论')
  await app.tap('点赞')
  await app.type('谈谈你的看法', '跌到 1400 我就收')
  await app.tap('发送')
  await app.expectText('评论已发送')
  await expect(app.screen.getByText('跌到 1400 我就收')).toHaveCount(1)

  // The covered list was updated.
  const card = app.screen.locator('section').filter({ hasText: 'DDR5' })
  await app.back()
  await expect(card.getByRole('button', { name: '取消点赞' })).toHaveText('43')
  await expect(card.getByRole('button', { name: '评论' })).toHaveText('9')

  const restore = server.drop('viz/market/news') // the list can't be reloaded on return, and keeps its rows
  await app.tap(/^400G 网卡交期/)
  await app.expectText('全部评论')
  await app.back()
  await app.expectText('DDR5 服务器内存合约价')
  restore()
})
