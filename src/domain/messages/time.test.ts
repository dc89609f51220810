import { afterEach, expect, test, vi } from 'vitest'
import { formatMessageTime } from './time'

afterEach(() => {
  vi.useRealTimers()
})

// The message is from 20:05 in China, which is 08:05 in New York, the time zone of the tests.
test.each([
  ['2024-05-01 20:00', '08:05'],
  ['2024-05-02 00:01', '昨天 08:05'],
  ['2024-05-03 00:01', '周三 08:05'],
  ['2024-05-07 23:59', '周三 08:05'],
  ['2024-05-08 00:00', '05-01'],
  ['2024-04-30 12:00', '05-01'], // the phone's clock is behind
  ['2025-01-01 00:00', '2024-05-01'],
])('on %s, the time of a message from 1 May 2024 is %s', (now, text) => {
  vi.useFakeTimers({ now: new Date(now) })
  expect(formatMessageTime('2024-05-01 20:05:00')).toBe(text)
})
