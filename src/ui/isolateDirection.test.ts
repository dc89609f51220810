import { expect, test } from 'vitest'
import { isolateDirection } from './isolateDirection'

test.each([
  ['陈屿', '陈屿'],
  ['陈屿\u202E', '陈屿'],
  ['\u2069\u202E陈屿', '陈屿'],
  ['عمر', '\u2068عمر\u2069'],
  ['عمر 88', '\u2068عمر \u206988'],
])('%j doesn\'t reverse the text after it', (name, isolatedName) => {
  expect(isolateDirection(name)).toBe(isolatedName)
})
