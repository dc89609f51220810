import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { emitAppEvent } from '@/platform/events'
import { loadUnlessReconnecting } from './loadUnlessReconnecting'

const socket = vi.hoisted(() => ({ isConnectionExpected: true }))
vi.mock('./socket', () => ({ chatSocket: socket }))

beforeEach(() => { vi.useFakeTimers() })
afterEach(() => { vi.useRealTimers() })

test.each([
  ['at once if the connection is open', false, false, [1, 1]],
  ['not at all if a new connection opens, because that loads the data', true, true, [0, 0]],
  ['later if no connection opens', true, false, [0, 1]],
] as const)('after a return to the page, loads %s', async (_case, isConnectionExpected, opens, [atOnce, later]) => {
  socket.isConnectionExpected = isConnectionExpected
  const isVisible = ref(true)
  const load = vi.fn()
  const scope = effectScope()
  scope.run(() => loadUnlessReconnecting(() => isVisible.value, load))
  expect(load).toHaveBeenCalledTimes(1) // the first load doesn't wait for a connection
  load.mockClear()

  isVisible.value = false
  await nextTick()
  isVisible.value = true
  await vi.advanceTimersByTimeAsync(500)
  expect(load).toHaveBeenCalledTimes(atOnce)
  if (opens) emitAppEvent('socket_open')
  await vi.advanceTimersByTimeAsync(5000)
  expect(load).toHaveBeenCalledTimes(later)
  scope.stop()
})
