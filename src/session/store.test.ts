import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { storage } from '@/platform/storage'
import { Cache, EXPIRES_TIME, LOGIN_STATUS } from './cache'
import { useAppStore } from './store'
import type { AppStore } from './store'

let store: AppStore

beforeEach(() => {
  vi.useFakeTimers({ now: 1_800_000_000_000 })
  for (const key of [LOGIN_STATUS, EXPIRES_TIME, 'UID', 'uuid', 'GLOBAL_DATA', 'KEY_COLOR']) Cache.clear(key)
  setActivePinia(createPinia())
  store = useAppStore()
})

const snapshot = (version: number, unread_count: unknown, more = {}) => ({ version, unread_count, ...more })

test.each([
  ['a duration', { time: 3600 }, 1_800_003_600],
  ['a duration and an expiry time', { time: 3600, expires_time: 1_800_009_999 }, 1_800_009_999],
  ['neither', {}, undefined],
])('stores when a login with %s expires', (_, times, end) => {
  store.LOGIN({ token: 'a', ...times })
  expect(Cache.get(EXPIRES_TIME)).toBe(end)
})

test('the badge counts chats, interactions and received quotes, with or without a total from the server, and only quotes stay unread when all notices are marked as read', () => {
  store.LOGIN({ token: 'a' })
  store.UPDATE_SUPPLY_QUOTE_SNAPSHOT(snapshot(1, 2))
  store.UPDATE_UNREAD_COUNT({ total_count: 5 }) // the server's total doesn't include quotes, the store's does
  expect(store.badgeCount).toBe(7) // 2 quotes and 5 others
  store.UPDATE_UNREAD_COUNT({ socket_count: 3, interactive_count: 1 })
  expect(store.badgeCount).toBe(6)
  // This marks everything as read except the received quotes.
  store.CLEAR_NOTICE_UNREAD_COUNT()
  expect(store.unreadCount).toMatchObject({ socket_count: 0, supply_quote_count: 2, total_count: 2 })
})

test('ignores older versions and invalid counts of received quotes, and keeps missing fields only if the version is the same', () => {
  store.LOGIN({ token: 'a' })
  store.UPDATE_SUPPLY_QUOTE_SNAPSHOT(snapshot(5, '3', { read_upto: 9, card_id: 4 }))
  store.UPDATE_SUPPLY_QUOTE_SNAPSHOT(snapshot(4, 8))
  for (const nonsense of [null, '', ' ', '-1', 2.5, {}]) store.UPDATE_SUPPLY_QUOTE_SNAPSHOT(snapshot(6, nonsense))
  // This field has priority over `unread_count`.
  store.UPDATE_SUPPLY_QUOTE_SNAPSHOT(snapshot(6, 1, { total_unread_count: null }))
  expect(store.supplyQuoteSnapshot).toMatchObject({ unreadCount: 3, version: 5 })
  store.UPDATE_SUPPLY_QUOTE_SNAPSHOT(snapshot(5, 2))
  expect(store.supplyQuoteSnapshot).toMatchObject({ unreadCount: 2, readUpto: 9, cardId: 4 })
  store.UPDATE_SUPPLY_QUOTE_SNAPSHOT(snapshot(6, 1))
  expect(store.supplyQuoteSnapshot).toMatchObject({ readUpto: 0, cardId: '' })
})

test('another login removes the count of received quotes, and starts a new generation, so that replies to earlier requests are ignored', () => {
  store.LOGIN({ token: 'a' })
  store.SETUID(42)
  store.UPDATE_SUPPLY_QUOTE_SNAPSHOT(snapshot(5, 3))
  const previousGeneration = store.supplyQuoteSessionGeneration
  store.SETUID('42')
  store.LOGIN({ token: 'a' })
  expect(store.supplyQuoteSessionGeneration).toBe(previousGeneration)
  store.LOGIN({ token: 'b' })
  expect(store).toMatchObject({
    supplyQuoteSnapshot: null,
    badgeCount: 0,
    supplyQuoteSessionGeneration: previousGeneration + 1,
  })
})

test('each change is reported as one action', () => {
  const actions: string[] = []
  store.$onAction(({ name, after }) => after(() => actions.push(name)), true)
  store.LOGIN({ token: 'a' })
  store.UPDATE_SUPPLY_QUOTE_SNAPSHOT(snapshot(1, 1))
  store.LOGOUT()
  expect(actions).toEqual(['LOGIN', 'UPDATE_SUPPLY_QUOTE_SNAPSHOT', 'LOGOUT'])
})

test('broken stored values count as missing', () => {
  for (const key of [LOGIN_STATUS, 'UID', 'uuid', 'GLOBAL_DATA', 'KEY_COLOR']) storage.set(key, [{}])
  setActivePinia(createPinia())
  expect(useAppStore()).toMatchObject({ token: null, uid: null, uuid: '', globalData: {}, keyColor: '_default' })
})

test("the coupons for a new user aren't offered to the next one on this phone", () => {
  store.SETUID(42)
  store.UPDATE_USERINFO({ uid: 42, isNew: true })
  expect(storage.get('is_new_user')).toBe('1')
  store.SETUID(43)
  expect(storage.get('is_new_user')).toBeUndefined()
})
