import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { emitAppEvent } from '@/platform/events'
import { loadUnlessReconnecting } from './loadUnlessReconnecting'

const socket = vi.hoisted(() => ({ isConnectionExpected: true }))
vi.mock('./socket', () => ({ chatSocket: socket }))

beforeEach(() => { vi.useFakeTimers() })
afterEach(() => { vi.useRealTimers() })

test.each([
  ['the line stands', false, false, [1, 1]],
  ['a new line opens, which brings it', true, true, [0, 0]],
  ['no line comes', true, false, [0, 1]],
] as const)('who comes back while %s', async (_case, isConnectionExpected, opens, [atOnce, later]) => {
  socket.isConnectionExpected = isConnectionExpected
  const isSeen = ref(true)
  const look = vi.fn()
  const scope = effectScope()
  scope.run(() => loadUnlessReconnecting(() => isSeen.value, look))
  expect(look).toHaveBeenCalledTimes(1) // the first load doesn't wait for a connection
  look.mockClear()

  isSeen.value = false
  await nextTick()
  isSeen.value = true
  await vi.advanceTimersByTimeAsync(500)
  expect(look).toHaveBeenCalledTimes(atOnce)
  if (opens) emitAppEvent('socket_open')
  await vi.advanceTimersByTimeAsync(5000)
  expect(look).toHaveBeenCalledTimes(later)
  scope.stop()
})
