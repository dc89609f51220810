import { expect, test } from 'vitest'
import { createTestClient } from './createTestClient'
import { startServer } from './index'
import { World } from './world'
import { beanLogOf, changeBeans } from './world/beans'
import { questionsOf, getCurrentVotes } from './world/predictions'

test('settles a prediction after its deadline, and pays correct votes once', () => {
  const world = new World()
  const user = world.person('何以川') // has 1280 beans, and has already staked 100 on each of two votes
  expect(getCurrentVotes(world, user).map(({ side, beans, won }) => [side, beans, won])).toEqual([
    ['yes', 100, undefined],
    ['no', 100, undefined],
  ])
  world.clockOffset += 40 * 86_400
  // Reading the questions settles those that have ended. The second time must not pay again.
  for (let time = 0; time < 2; time++)
    expect(questionsOf(world).every(({ wasReached }) => wasReached === false)).toBe(true) // prices haven't moved
  expect(getCurrentVotes(world, user).map(({ won }) => won)).toEqual([false, true])
  expect(user.beans).toBe(1280 + 190) // the stake of the correct vote, and a profit of 90%
  // Newest first: the prize, a top-up of the seed data, and the stake of the wrong vote.
  expect(
    beanLogOf(world, user)
      .slice(0, 3)
      .map(({ delta, result }) => [delta, result]),
  ).toEqual([
    [190, '胜利'],
    [1000, undefined],
    [-100, '落败'],
  ])
})

// The log is created on first use, from all paid top-ups. The one that creates it must not be added again.
test("adds a user's first top-up to the log once", async () => {
  const server = await startServer({ quiet: true })
  const call = createTestClient(server, server.world.signIn(server.world.person('程小满')).token)
  const order = { amount_yuan: 5, pay_channel: 'alipay' }
  const { orderInfo } = (await call('POST', 'viz/user/compute-beans/recharge-orders', order)).data
  await call('POST', 'dev/pay', { orderInfo })
  const entries: { title: string }[] = (await call('GET', 'viz/user/compute-beans/logs')).data.list
  expect(entries.filter(({ title }) => title === '算力豆充值')).toHaveLength(1)
  await server.close()
})

test.each([0, 40])(
  'after %d days, each balance equals the sum of its log, and none was or can become negative',
  days => {
    const world = new World()
    changeBeans(world, world.person('何以川'), 50, { title: '算力豆充值' })
    world.clockOffset += days * 86_400
    questionsOf(world)
    const knownAndSomeGeneratedUsers = [...world.people.values()].slice(0, 40)
    for (const person of knownAndSomeGeneratedUsers) {
      let balance = 0
      for (const { delta } of beanLogOf(world, person).toReversed())
        expect((balance += delta), person.nickname).toBeGreaterThanOrEqual(0)
      expect(balance, person.nickname).toBe(person.beans)
    }
    // 程小满 has 100 beans.
    expect(() => changeBeans(world, world.person('程小满'), -101, { title: '' })).toThrow('算力豆余额不足')
  },
)
