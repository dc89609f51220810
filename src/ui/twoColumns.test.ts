/*
 * Checks how items are spread over two columns, at first and after changes.
 */
import { expect, test } from 'vitest'
import { placeInColumns } from './twoColumns'

const items = (...heights: number[]) => heights.map((height, key) => ({ key, height }))

test('the shorter column takes the next item', () => {
  // The heights grow from 5:0 to 5:6, so the last item goes left.
  expect([...placeInColumns(items(5, 2, 2, 2, 1)).values()]).toEqual([0, 1, 1, 1, 0])
})

test('what is there keeps its place when more arrives, something goes and heights change', () => {
  const before = placeInColumns(items(5, 2, 2, 2))
  // Key 4 is new and finds heights of 1 and 11.
  const after = placeInColumns(items(1, 2, 9, 2, 1).filter(({ key }) => key !== 1), before)
  expect([...after]).toEqual([[0, 0], [2, 1], [3, 1], [4, 0]])
})
