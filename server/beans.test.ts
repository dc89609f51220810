import { expect, test } from 'vitest'
import { World } from './world'
import { beanLogOf, changeBeans } from './world/beans'

test('everybody has what their log adds up to, and never had less than nothing', () => {
  const world = new World()
  changeBeans(world, world.person('何以川'), 50, { title: '算力豆充值' })
  for (const person of [...world.people.values()].slice(0, 40)) {
    let balance = 0
    for (const { delta } of beanLogOf(world, person).toReversed()) expect(balance += delta, person.nickname).toBeGreaterThanOrEqual(0)
    expect(balance, person.nickname).toBe(person.beans)
  }
  expect(() => changeBeans(world, world.person('程小满'), -101, { title: '' })).toThrow('算力豆余额不足')
})
