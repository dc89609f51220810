import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { createApp, effectScope } from 'vue'
import { emitAppEvent } from '@/platform/events'
import { pageKey } from '@/platform/pages'
import { setAppPrivacyConsent } from '@/session/consent'
import { useShareToChat } from './useShareToChat'

const socket = vi.hoisted(() => ({ isConnected: false, connect: async () => false, send: vi.fn(() => true) }))
vi.mock('@/realtime/socket', () => ({ chatSocket: socket }))
vi.mock('@/platform/network', () => ({ isOnline: async () => true, onNetworkChange: () => () => {} }))

test.each([
  [1, 'is still there'],
  [0, 'has left the page'],
])('an item is sent %i times if the user %s when the phone has reconnected', async count => {
  setActivePinia(createPinia())
  setAppPrivacyConsent(true)
  socket.send.mockClear()
  const app = createApp({})
  app.provide(pageKey, {} as never)
  const scope = effectScope()
  const { share } = app.runWithContext(() => scope.run(useShareToChat)!)
  const sharing = share.run(
    { key: '', chat: { kind: 'private', uuid: 8 } } as never,
    { type: 1, content: '显卡' } as never,
  )
  await new Promise(setImmediate) // now it waits for the connection
  if (!count) scope.stop()
  emitAppEvent('socket_open')
  await new Promise(setImmediate)
  emitAppEvent('chat', { msn: '显卡', msn_type: 1 } as never) // the echo
  await sharing
  expect(socket.send).toHaveBeenCalledTimes(count)
})
