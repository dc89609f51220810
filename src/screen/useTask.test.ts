import { createPinia, setActivePinia } from 'pinia'
import { expect, test } from 'vitest'
import { navigation, registerRoutes, topPage } from '@/platform/pages'
import { useAppStore } from '@/session/store'
import { useTask } from './useTask'

registerRoutes({ '/pages/form/index': { file: '' }, '/pages/users/login/index': { file: '' } }, async () => ({}))

test.each([
  ['asks for a new one', '', '/pages/users/login/index'],
  ['says nothing when there is a new one already', 'new', '/pages/form/index'],
])('a login that another call found to be over while this one was under way: %s', async (_, token, address) => {
  setActivePinia(createPinia())
  await navigation.relaunch('/pages/form/index')
  useAppStore().LOGIN({ token })
  await useTask(() => Promise.reject({ staleAuthSession: true })).run()
  expect(topPage()!.url).toBe(address)
})
