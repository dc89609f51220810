import { expect, test } from 'vitest'
import { isolateDirection } from './isolateDirection'

/** Reverses the direction of all text after it. */
const REVERSE = '\u202E'
/** Between these two, text has its own direction. */
const ISOLATE = '\u2068'
const END = '\u2069'

// Only text that runs from right to left is isolated, together with the spaces after it.
test.each([
  ['陈屿', '陈屿'],
  [`陈屿${REVERSE}`, '陈屿'],
  [`${END}${REVERSE}陈屿`, '陈屿'],
  ['عمر', `${ISOLATE}عمر${END}`],
  ['عمر 88', `${ISOLATE}عمر ${END}88`],
])("%j doesn't reverse the text after it", (name, isolatedName) => {
  expect(isolateDirection(name)).toBe(isolatedName)
})
