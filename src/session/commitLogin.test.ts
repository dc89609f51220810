import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test } from 'vitest'
import { storage } from '@/platform/storage'
import { commitLogin } from './commitLogin'
import { useAppStore } from './store'

const personal = () => ['USER_INFO', 'userInfo', 'imageArr'].map(key => storage.get(key))
const login = (uid: number, token = `token of ${uid}`) => commitLogin({ token, user: { uid } })

beforeEach(() => {
  setActivePinia(createPinia())
  login(7)
  for (const key of ['USER_INFO', 'userInfo']) storage.set(key, { uid: 7 })
  storage.set('imageArr', ['/uploads/unsent.png'])
  useAppStore().UPDATE_UNREAD_COUNT({ socket_count: 12 })
})

test('another account finds nothing of the former one', () => {
  login(19)
  expect(personal()).toEqual([undefined, undefined, undefined])
  expect(useAppStore()).toMatchObject({ uid: 19, userInfo: { uid: 19 }, badgeCount: 0, noticeCountData: null })
})

test('nor does somebody who signs in after the app was closed', () => {
  useAppStore().LOGOUT()
  setActivePinia(createPinia())
  login(19)
  expect(personal()).toEqual([undefined, undefined, undefined])
})

test('who comes back finds everything', () => {
  useAppStore().LOGOUT()
  login(7, 'another token')
  expect(personal()).toEqual([{ uid: 7 }, { uid: 7 }, ['/uploads/unsent.png']])
})
