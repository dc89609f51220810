import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { pushFacade } from '@/realtime/push'
import { handleStoreAction } from './services'

test('the end of a login removes the user\'s notifications from the phone', () => {
  setActivePinia(createPinia())
  const removeNotifications = vi.spyOn(pushFacade, 'onSessionCleared').mockResolvedValue()
  handleStoreAction('LOGOUT', true)
  expect(removeNotifications).toHaveBeenCalledOnce()
})
