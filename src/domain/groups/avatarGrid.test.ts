import { expect, test } from 'vitest'
import { arrange } from './avatarGrid'

test.each([
  [0, 70, [], undefined],
  [1, 70, [1], undefined],
  [2, 70, [2], undefined],
  [3, 70, [1, 2], 29],
  [5, 70, [2, 3], 19],
  [7, 164, [1, 3, 3], 50],
  [12, 80, [3, 3, 3], 22],
])('%i members in a square of %i', (members, width, lines, cell) => {
  const grid = arrange(Array.from({ length: members }, (_, place) => `${place}`), width)
  expect(grid.rows.map(row => row.length)).toEqual(lines)
  expect(grid.cell).toBe(cell)
})
