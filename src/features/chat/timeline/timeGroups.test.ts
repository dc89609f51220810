import { afterEach, expect, test, vi } from 'vitest'
import type { TimelineEntry } from '@/domain/messages/message'
import { formatGroupTime, startsTimeGroup } from './timeGroups'

afterEach(() => {
  vi.useRealTimers()
})

test.each([
  [1000, 1300, false],
  [1000, 1301, true], // a pause of more than 5 minutes
  [0, 1301, false], // 0 is an unknown time
  [1000, 0, false],
])('after a message at second %i, the one at second %i shows its time: %s', (previousTime, time, isShown) => {
  expect(startsTimeGroup({ time } as TimelineEntry, { time: previousTime } as TimelineEntry)).toBe(isShown)
})

test.each([
  ['2024-03-04 09:05', '09:05'],
  ['2024-03-03 23:59', '昨天 23:59'],
  ['2024-01-03 08:00', '01月03日 08:00'],
  ['2023-03-04 08:00', '2023年03月04日 08:00'],
])('on 4 March 2024, %s is shown as %s', (time, text) => {
  vi.useFakeTimers({ now: new Date('2024-03-04 10:00') })
  expect(formatGroupTime(new Date(time).getTime() / 1000)).toBe(text)
})
