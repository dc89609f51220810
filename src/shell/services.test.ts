import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { pushFacade } from '@/realtime/push'
import { handleStoreAction } from './services'

test("the end of a login removes the user's notifications from the phone", () => {
  setActivePinia(createPinia())
  const removeNotifications = vi.spyOn(pushFacade, 'onSessionCleared').mockResolvedValue()
  handleStoreAction('LOGOUT', true)
  expect(removeNotifications).toHaveBeenCalledOnce()
})

test("another user who signs in doesn't see the last user's notifications", () => {
  setActivePinia(createPinia())
  const removeNotifications = vi.spyOn(pushFacade, 'clearAllChatNotifications').mockResolvedValue(0)
  handleStoreAction('SETUID', false) // the same user's record was loaded again
  expect(removeNotifications).not.toHaveBeenCalled()
  handleStoreAction('SETUID', true)
  expect(removeNotifications).toHaveBeenCalledOnce()
})
