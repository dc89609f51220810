import { expect, test } from 'vitest'
import { createHistoryGate } from './historyGate'

test('loads older messages once near the top, and again after scrolling away or when a page of them has arrived', () => {
  const gate = createHistoryGate()
  /** Distances from the first message, in pixels. Returns for each whether older messages are loaded. */
  const scrollTo = (...distances: number[]) => distances.map(distance => gate.shouldLoad(distance, false))
  // "Near" is within 400 pixels, and "away" is more than 460.
  expect(scrollTo(900, 390, 20, 430, 20)).toEqual([false, true, false, false, false])
  expect(gate.shouldLoad(900, true)).toBe(false) // while messages are loading, scrolling away doesn't count
  expect(scrollTo(300, 500, 300)).toEqual([false, false, true])
  gate.reopen()
  expect(scrollTo(0)).toEqual([true])
})

test("a list that opens after a failed request doesn't repeat it until the user scrolls", () => {
  const gate = createHistoryGate(false)
  expect([0, 0, 500, 0].map(distance => gate.shouldLoad(distance, false))).toEqual([false, false, false, true])
})
