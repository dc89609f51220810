import { expect, test } from 'vitest'
import { callWith } from './callWith'
import { startServer } from './index'
import { World } from './world'
import { beanLogOf, changeBeans } from './world/beans'
import { questionsOf, votesOf } from './world/predictions'

test('when its day has come, a question is answered, and who was right is paid once', () => {
  const world = new World()
  const him = world.person('何以川')
  expect(votesOf(world, him).map(({ side, beans, won }) => [side, beans, won])).toEqual([['yes', 100, undefined], ['no', 100, undefined]])
  world.clockLead += 40 * 86_400
  for (let time = 0; time < 2; time++) expect(questionsOf(world).every(({ came }) => came === false)).toBe(true) // prices haven't moved
  expect(votesOf(world, him).map(({ won }) => won)).toEqual([false, true])
  expect(him.beans).toBe(1280 + 190)
  expect(beanLogOf(world, him).slice(0, 3).map(({ delta, result }) => [delta, result])).toEqual([[190, '胜利'], [1000, undefined], [-100, '落败']])
})

test('somebody\'s first recharge stands in their log once', async () => {
  const server = await startServer({ quiet: true })
  const call = callWith(server, server.world.signIn(server.world.person('程小满')).token)
  const { data: { orderInfo } } = await call('POST', 'viz/user/compute-beans/recharge-orders', { amount_yuan: 5, pay_channel: 'alipay' })
  await call('POST', 'dev/pay', { orderInfo })
  const { data: { list } } = await call('GET', 'viz/user/compute-beans/logs')
  expect((list as { title: string }[]).filter(({ title }) => title === '算力豆充值')).toHaveLength(1)
  await server.close()
})

test.each([0, 40])('after %d days everybody has what their log adds up to, and never had less than nothing', (days) => {
  const world = new World()
  changeBeans(world, world.person('何以川'), 50, { title: '算力豆充值' })
  world.clockLead += days * 86_400
  questionsOf(world)
  for (const person of [...world.people.values()].slice(0, 40)) {
    let balance = 0
    for (const { delta } of beanLogOf(world, person).toReversed()) expect(balance += delta, person.nickname).toBeGreaterThanOrEqual(0)
    expect(balance, person.nickname).toBe(person.beans)
  }
  expect(() => changeBeans(world, world.person('程小满'), -101, { title: '' })).toThrow('算力豆余额不足')
})
