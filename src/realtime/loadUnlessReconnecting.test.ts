import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { emitAppEvent } from '@/platform/events'
import { loadUnlessReconnecting } from './loadUnlessReconnecting'

const socket = vi.hoisted(() => ({ isConnectionExpected: true }))
vi.mock('./socket', () => ({ chatSocket: socket }))

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

test.each([
  {
    title: 'at once if no new connection is expected',
    isConnectionExpected: false,
    connectionOpens: false,
    callsAtOnce: 1,
    callsInTotal: 1,
  },
  {
    title: 'not at all if the expected connection opens, because that loads the data',
    isConnectionExpected: true,
    connectionOpens: true,
    callsAtOnce: 0,
    callsInTotal: 0,
  },
  {
    title: "later if the expected connection doesn't open",
    isConnectionExpected: true,
    connectionOpens: false,
    callsAtOnce: 0,
    callsInTotal: 1,
  },
])(
  'after a return to the page, loads $title',
  async ({ isConnectionExpected, connectionOpens, callsAtOnce, callsInTotal }) => {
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
    expect(load).toHaveBeenCalledTimes(callsAtOnce)
    if (connectionOpens) emitAppEvent('socket_open')
    await vi.advanceTimersByTimeAsync(5000) // longer than the wait for a connection
    expect(load).toHaveBeenCalledTimes(callsInTotal)
    scope.stop()
  },
)
