// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { waitForSilentReturn } from './waitForSilentReturn'

const tap = () => window.dispatchEvent(new Event('pointerdown'))

beforeEach(() => {
  vi.useFakeTimers()
})

test("a tap shows that the other app hasn't opened, unless it may still be opening", async () => {
  const onReturn = vi.fn()
  void waitForSilentReturn(new Promise(() => {})).then(onReturn)
  tap()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(onReturn).not.toHaveBeenCalled()
  tap()
  await vi.advanceTimersByTimeAsync(1000)
  tap() // doesn't prolong the wait
  await vi.advanceTimersByTimeAsync(500)
  expect(onReturn).toHaveBeenCalled()
})

test('ignores taps after a result', async () => {
  const onReturn = vi.fn()
  void waitForSilentReturn(Promise.resolve()).then(onReturn)
  await vi.advanceTimersByTimeAsync(5000)
  tap()
  await vi.advanceTimersByTimeAsync(5000)
  expect(onReturn).not.toHaveBeenCalled()
})
