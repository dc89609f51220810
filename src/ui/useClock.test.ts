import { effectScope, ref } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { splitTime, useCountdown } from './useClock'

beforeEach(() => { vi.useFakeTimers() })
afterEach(() => { vi.useRealTimers() })

test('a time is split into what is shown', () => {
  expect(splitTime(90_061_000)).toEqual({ over: false, days: 1, hours: 1, minutes: 1, seconds: 1 })
  expect(splitTime(-5)).toEqual({ over: true, days: 0, hours: 0, minutes: 0, seconds: 0 })
})

test('countdowns share one clock, tell their end once and leave nothing behind', async () => {
  const ended = vi.fn()
  const until = ref(Date.now() + 2000)
  const scopes = [effectScope(), effectScope()]
  const [left] = scopes.map(scope => scope.run(() => useCountdown(() => until.value, ended))!)

  expect({ seconds: left!.value.seconds, clocks: vi.getTimerCount() }).toEqual({ seconds: 2, clocks: 1 })
  await vi.advanceTimersByTimeAsync(5000)
  expect(left!.value.over).toBe(true)
  expect(ended).toHaveBeenCalledTimes(2)

  for (const scope of scopes) scope.stop()
  expect(vi.getTimerCount()).toBe(0)
})
