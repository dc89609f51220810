import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { useAppStore } from '@/session/store'
import { cacheChatListUpdate, consumeChatListUpdates } from './chatListUpdates'
import type { chatSocket } from './socket'
import { syncSocketWithLogin } from './syncSocketWithLogin'

test('changed conversations are kept while the login stays the same, and removed when it changes', () => {
  setActivePinia(createPinia())
  const store = useAppStore()
  const stop = syncSocketWithLogin({ close: vi.fn() } as Partial<typeof chatSocket> as typeof chatSocket)
  store.LOGIN({ token: 'a' })
  cacheChatListUpdate({ group_id: 8 })
  store.LOGIN({ token: 'a' })
  expect(consumeChatListUpdates()).toEqual([{ group_id: 8 }])

  for (const change of [() => store.LOGIN({ token: 'b' }), () => store.LOGOUT()]) {
    cacheChatListUpdate({ group_id: 8 })
    change()
    expect(consumeChatListUpdates()).toEqual([])
  }
  stop()
})
