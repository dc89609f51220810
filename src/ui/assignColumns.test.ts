/*
 * Checks that columns are balanced by height, and that known keys keep theirs.
 */
import { expect, test } from 'vitest'
import { assignColumns } from './assignColumns'

const createItems = (...heights: number[]) => heights.map((height, key) => ({ key, height }))

test('adds each item to the shorter column', () => {
  expect([...assignColumns(createItems(5, 2, 2, 2, 1)).values()]).toEqual([0, 1, 1, 1, 0])
})

test('items keep their column when others are added or removed, or heights change', () => {
  const before = assignColumns(createItems(5, 2, 2, 2))
  // Items 0, 2 and 3 stay, which makes the columns 1 and 11 high, so item 4 goes to column 0.
  const after = assignColumns(
    createItems(1, 2, 9, 2, 1).filter(({ key }) => key !== 1),
    before,
  )
  expect([...after]).toEqual([
    [0, 0],
    [2, 1],
    [3, 1],
    [4, 0],
  ])
})
