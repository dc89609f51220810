import { createPinia, setActivePinia } from 'pinia'
import { expect, test } from 'vitest'
import { navigation, registerRoutes, topPage } from '@/platform/pages'
import { useAppStore } from '@/session/store'
import { useTask } from './useTask'

registerRoutes({ '/pages/form/index': { file: '' }, '/pages/users/login/index': { file: '' } }, async () => ({}))

test.each([
  ['opens the login page', '', '/pages/users/login/index'],
  ['does nothing if the user has already signed in again', 'new', '/pages/form/index'],
])('when another request has found the login to be expired, this one %s', async (_, token, address) => {
  setActivePinia(createPinia())
  await navigation.relaunch('/pages/form/index')
  if (token) useAppStore().LOGIN({ token })
  await useTask(() => Promise.reject({ staleAuthSession: true })).run()
  expect(topPage()!.url).toBe(address)
})
