import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { syncServerTime } from '@/platform/serverTime'
import { storage } from '@/platform/storage'
import { Cache, USER_INFO } from './cache'
import { clearUserData } from './clearUserData'
import { commitLogin } from './commitLogin'
import { checkLogin } from './loginState'
import { useAppStore } from './store'
import { userStorage } from './userStorage'

const draft = userStorage('chat_unsent')
const login = (uid: number, token = `token of ${uid}`) => commitLogin({ token, exp: 3600, user: { uid } })

/** Memory is lost, storage stays. */
const restart = () => setActivePinia(createPinia())

beforeEach(() => {
  restart()
  clearUserData()
  login(7)
  draft.set('有货吗')
  useAppStore().UPDATE_UNREAD_COUNT({ socket_count: 12 })
})

const endings: [string, () => void][] = [
  ['is still signed in', () => {}],
  ['was signed out by the server', () => useAppStore().LOGOUT()],
  [
    'was signed out before the app was closed',
    () => {
      useAppStore().LOGOUT()
      restart()
    },
  ],
]

test.each(endings)('the next user finds no data of a user who %s', (_, end) => {
  end()
  login(19)
  expect({ draft: draft.get(), stored: storage.get('chat_unsent') }).toEqual({ draft: undefined, stored: undefined })
  expect(useAppStore()).toMatchObject({ uid: 19, user: { uid: 19 }, badgeCount: 0, noticeCountData: null })
})

test.each(endings)('a user who %s and signs in again finds their data', (_, end) => {
  end()
  login(7, 'another token')
  expect(draft.get()).toBe('有货吗')
})

test("signing out for good removes all data, and a visitor's data belongs to the next user who signs in", () => {
  clearUserData()
  expect(storage.get('chat_unsent')).toBeUndefined()
  draft.set('我是新来的')
  login(19)
  expect(draft.get()).toBe('我是新来的')
})

test('data that a page stores after another tab has signed in another user is dropped', () => {
  // As the other tab does: the stored data now belongs to user 19.
  storage.set('personal_entries', { uid: '19', keys: [] })
  draft.set('给陈屿的报价')
  expect(draft.get()).toBeUndefined()
  login(19)
  expect(draft.get()).not.toBe('给陈屿的报价')
})

test('a record that an older version of the app has stored reads like a new one', () => {
  Cache.set(USER_INFO, JSON.stringify({ uid: '7', mark: '做整机的' }))
  restart()
  checkLogin()
  expect(useAppStore().user).toMatchObject({ uid: 7, user_desc: '做整机的' })
})

test("a login expires by the server's clock, not by the phone's", () => {
  const expiresAt = Cache.time() + 3600 // in seconds. `login` above sets `exp` to 3600
  vi.useFakeTimers({ now: Date.now() + 8 * 86_400_000 })
  restart()
  expect(checkLogin()).toBe(true)
  syncServerTime(new Date((expiresAt + 2) * 1000).toUTCString())
  expect(checkLogin()).toBe(false)
  expect(useAppStore().isLogin).toBe(false)
  vi.useRealTimers()
})
