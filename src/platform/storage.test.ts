import { beforeEach, expect, test, vi } from 'vitest'

/** A `localStorage` with a limited number of characters. */
class LimitedStorage {
  [key: string]: unknown
  static capacity = Infinity

  getItem(key: string) {
    return Object.hasOwn(this, key) ? this[key] : null
  }
  removeItem(key: string) {
    delete this[key]
  }
  setItem(key: string, text: string) {
    if (Object.values({ ...this, [key]: text }).join('').length > LimitedStorage.capacity)
      throw new DOMException('full', 'QuotaExceededError')
    this[key] = text
  }
}

/** Restarts the app. Storage stays. */
async function restart() {
  vi.resetModules()
  return import('./storage')
}

beforeEach(() => {
  LimitedStorage.capacity = Infinity
  vi.stubGlobal('localStorage', new LimitedStorage())
})

test('when the storage is full, the old value is removed, and the new one is written as soon as there is room', async () => {
  const { storage } = await restart()
  expect(storage.set('draft', '成交，按 20 万')).toBe(true)
  LimitedStorage.capacity = 0
  expect(storage.set('draft', '')).toBe(false)
  storage.set('login', 'token')
  expect(storage.get('login')).toBe('token')
  expect((await restart()).storage.get('draft')).toBeUndefined() // the old draft doesn't come back

  LimitedStorage.capacity = Infinity
  storage.set('another', 1) // the first run goes on, and also writes its waiting entries
  expect((await restart()).storage.get('login')).toBe('token')
})

test('entries that can be loaded again are removed when the storage is full', async () => {
  const { storage, EVICTABLE } = await restart()
  storage.set('draft', '有货吗')
  storage.set('last_list', 'x'.repeat(50), EVICTABLE)
  LimitedStorage.capacity = 60 // not enough for the list and the login
  storage.set('login', 'token')
  const next = (await restart()).storage
  expect({ draft: next.get('draft'), login: next.get('login'), list: next.get('last_list') }).toEqual({
    draft: '有货吗',
    login: 'token',
    list: undefined,
  })
})

test('removes all personal entries, including those that were written while the storage was full', async () => {
  const { storage, PERSONAL } = await restart()
  LimitedStorage.capacity = 0
  storage.set('draft', '底价 18 万', PERSONAL)
  LimitedStorage.capacity = Infinity
  storage.set('device', 'a') // also writes the waiting draft
  const next = (await restart()).storage
  expect(next.get('draft')).toBe('底价 18 万')
  next.removePersonal()
  expect({ ...localStorage }).toEqual({ device: '"a"' })
})
