import { expect, test } from 'vitest'
import { arrangeAvatars } from './avatarGrid'

// Number of avatars, width, avatars in each row, size of an avatar. One or two avatars have no size, because they fill
// the square.
test.each([
  [0, 70, [], undefined],
  [1, 70, [1], undefined],
  [2, 70, [2], undefined],
  [3, 70, [1, 2], 29],
  [5, 70, [2, 3], 19],
  [7, 164, [1, 3, 3], 50],
  [12, 80, [3, 3, 3], 22],
])('arranges %i avatars in a square of %i', (avatarCount, width, rowLengths, avatarSize) => {
  const grid = arrangeAvatars(
    Array.from({ length: avatarCount }, (_, index) => `${index}`),
    width,
  )
  expect(grid.rows.map(row => row.length)).toEqual(rowLengths)
  expect(grid.avatarSize).toBe(avatarSize)
})
