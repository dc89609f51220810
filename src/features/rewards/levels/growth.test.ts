import { expect, test } from 'vitest'
import type { BrokerageLevel } from '@/api/rewards'
import { growthTasks, missingGrowth } from './growth'

test.each([
  [500, 120, 380],
  [500, undefined, 500],
  [500, 600, 0],
  [0, 120, 0],
  [undefined, 120, 0],
])('from a level that needs %j somebody with %j is %i away', (value, own, missing) =>
  expect(missingGrowth({ brokerage_rule: { value } } as BrokerageLevel, own)).toBe(missing))

test('posts are a task only where they are worth something', () => {
  expect(growthTasks({ member_sign_num: 10 }, true).map(({ go, done }) => [go, done])).toEqual([['sign', true], ['shop', undefined], ['review', undefined], ['invite', undefined]])
  expect(growthTasks({ member_community_num: 15 }, false).at(-1)).toMatchObject({ go: 'post', worth: 15 })
})
