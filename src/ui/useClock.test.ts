import { effectScope, ref } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { splitTime, useCountdown } from './useClock'

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

test('splits milliseconds into days, hours, minutes and seconds', () => {
  expect(splitTime(90_061_000)).toEqual({ isOver: false, days: 1, hours: 1, minutes: 1, seconds: 1 })
  expect(splitTime(-5)).toEqual({ isOver: true, days: 0, hours: 0, minutes: 0, seconds: 0 })
})

test('countdowns share one timer, report their end once, and stop the timer after unmount', async () => {
  const onEnd = vi.fn()
  const until = ref(Date.now() + 2000)
  const scopes = [effectScope(), effectScope()]
  const [timeLeft] = scopes.map(scope => scope.run(() => useCountdown(() => until.value, onEnd))!)

  expect({ seconds: timeLeft!.value.seconds, timers: vi.getTimerCount() }).toEqual({ seconds: 2, timers: 1 })
  await vi.advanceTimersByTimeAsync(5000)
  expect(timeLeft!.value.isOver).toBe(true)
  expect(onEnd).toHaveBeenCalledTimes(2) // once for each countdown

  for (const scope of scopes) scope.stop()
  expect(vi.getTimerCount()).toBe(0)
})
