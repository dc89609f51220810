import { expect, test } from './app'

const NAME = '何以川'

test('Somebody answers a question; a stake whose answer was lost isn\'t taken twice', async ({ app, server }) => {
  const person = server.world.person(NAME)
  await app.open('/pages/trends/prediction-list', { category: 'gpu' })
  await app.sees('GPU产品价格预测')
  await app.tap(/^能\s*31%/)
  await app.isAt('/pages/users/login/index')
  await app.signIn(person)

  await app.tap(/^RTX 4090 24G/)
  await app.sees('参与用户')
  await app.tap(/% 不能/)
  await app.sees('1280')
  await app.tap('立即投入')
  await app.sees('请输入数量')
  const mend = [server.drop('viz/user/market/predictions/2/vote', 'after'), server.drop('viz/user/compute-beans')]
  await app.type('输入数量', '300')
  await app.tap('立即投入')
  await app.sees('投入失败')
  for (const end of mend) end()
  await app.tap('立即投入')
  await app.sees('参与成功')
  expect(server.calls('viz/user/market/predictions/2/vote')).toMatchObject([{ beans: 300, side: 'no' }, { beans: 300, side: 'no' }])
  expect(person.beans).toBe(980)
  await app.sees(NAME)
  await expect(app.button(/% 不能/)).toHaveAttribute('aria-pressed', 'true')

  await app.back()
  await expect(app.screen.getByRole('button', { name: /% 不能/ }).nth(1)).toHaveAttribute('aria-pressed', 'true')
})

test('What people think of a category: stakes, comments, replies', async ({ app, server }) => {
  const person = server.world.person(NAME)
  await app.isSignedInAs(person)
  await app.open('/pages/trends/comments', { category: 'gpu' })
  await app.sees('猜GPU涨跌赢算力豆')
  await app.tap('投入看跌')
  await app.sees('1280')
  await app.tap('全部投入')
  await app.tap('立即投入')
  await app.sees('看跌投入成功')
  await app.sees('4.8w豆')
  expect(server.calls('viz/user/market/categories/gpu/predict')).toMatchObject([{ beans: 1280, side: 'bear' }])

  await app.screen.getByText('现货确实紧').locator('xpath=..').getByText('回复', { exact: true }).tap()
  await app.type('回复 陈屿', '还有几台？')
  const mend = server.refuse('viz/user/market/comments', '说得太快了，歇一歇')
  await app.tap('发送')
  await app.sees('说得太快了，歇一歇')
  mend()
  await app.tap('发送')
  await app.sees('评论已发送')
  await app.sees('还有几台？')
  await app.sees('回复 @陈屿')

  await app.tap(/% 看跌/)
  await app.sees('GPU看跌')
  await app.sees(NAME)
})

test('News are read, liked and talked about', async ({ app, server }) => {
  await app.isSignedInAs(server.world.person(NAME))
  await app.open('/pages/trends/news', { category: 'gpu' })
  await app.tap(/^DDR5 服务器内存合约价/)
  await app.sees('全部评论')
  await app.tap('点赞')
  await app.type('谈谈你的看法', '跌到 1400 我就收')
  await app.tap('发送')
  await app.sees('评论已发送')
  await expect(app.screen.getByText('跌到 1400 我就收')).toHaveCount(1)

  // The list has heard of the like, and asks for the rest.
  const card = app.screen.locator('section').filter({ hasText: 'DDR5' })
  await app.back()
  await expect(card.getByRole('button', { name: '取消点赞' })).toHaveText('43')
  await expect(card.getByRole('button', { name: '评论' })).toHaveText('9')

  const mend = server.drop('viz/market/news')
  await app.tap(/^400G 网卡交期/)
  await app.sees('全部评论')
  await app.back()
  await app.sees('DDR5 服务器内存合约价')
  mend()
})
