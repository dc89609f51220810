/*
 * Checks how many growth points a level still requires, and which tasks are offered for gaining
 * them.
 */
import { expect, test } from 'vitest'
import type { BrokerageLevel } from '@/api/rewards'
import { getGrowthTasks, getMissingGrowth } from './growth'

// Missing points of the user count as 0, and a surplus such as 600 of 500 gives 0 instead of -100.
test.each([
  [500, 120, 380],
  [500, undefined, 500],
  [500, 600, 0],
  [0, 120, 0],
  [undefined, 120, 0],
])('for a level that requires %j points, a user with %j needs %i more', (requiredPoints, ownPoints, missingPoints) =>
  expect(getMissingGrowth({ brokerage_rule: { value: requiredPoints } } as BrokerageLevel, ownPoints)).toBe(
    missingPoints,
  ),
)

// The second argument tells whether the user has checked in today.
test('lists the task to publish a post only if it earns points', () => {
  // Tasks left out of the input get 0 points, which removes only the post task.
  expect(getGrowthTasks({ member_sign_num: 10 }, true).map(({ kind, done }) => [kind, done])).toEqual([
    ['sign', true],
    ['shop', undefined],
    ['review', undefined],
    ['invite', undefined],
  ])
  expect(getGrowthTasks({ member_community_num: 15 }, false).at(-1)).toMatchObject({ kind: 'post', points: 15 })
})
