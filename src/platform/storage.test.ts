import { beforeEach, expect, test, vi } from 'vitest'

/** A phone with room for so many characters. */
class Shelf {
  [key: string]: unknown
  static room = Infinity

  getItem(key: string) { return Object.hasOwn(this, key) ? this[key] : null }
  removeItem(key: string) { delete this[key] }
  setItem(key: string, text: string) {
    if (Object.values({ ...this, [key]: text }).join('').length > Shelf.room) throw new DOMException('full', 'QuotaExceededError')
    this[key] = text
  }
}

/** Restarts the app. Storage stays. */
async function restart() {
  vi.resetModules()
  return import('./storage')
}

beforeEach(() => {
  Shelf.room = Infinity
  vi.stubGlobal('localStorage', new Shelf())
})

test('a full phone never brings an old value back, and keeps the new one as soon as there is room', async () => {
  const { storage, PERSONAL } = await restart()
  storage.set('draft', '成交，按 20 万', PERSONAL)
  Shelf.room = 0
  storage.set('draft', '')
  storage.set('login', 'token')
  expect(storage.get('login')).toBe('token')
  expect((await restart()).storage.get('draft')).toBeUndefined()

  Shelf.room = Infinity
  storage.set('another', 1)
  expect((await restart()).storage.get('login')).toBe('token')
})

test('what is hardly missed makes room for the rest', async () => {
  const { storage, SPARE } = await restart()
  storage.set('draft', '有货吗')
  storage.set('last_list', 'x'.repeat(50), SPARE)
  Shelf.room = 60
  storage.set('login', 'token')
  const next = (await restart()).storage
  expect({ draft: next.get('draft'), login: next.get('login'), list: next.get('last_list') }).toEqual({ draft: '有货吗', login: 'token', list: undefined })
})

test('what belongs to a person goes with them, also what was written on a full phone', async () => {
  const { storage, PERSONAL } = await restart()
  Shelf.room = 0
  storage.set('draft', '底价 18 万', PERSONAL)
  Shelf.room = Infinity
  storage.set('device', 'a')
  const next = (await restart()).storage
  expect(next.get('draft')).toBe('底价 18 万')
  next.removePersonal()
  expect({ ...localStorage }).toEqual({ device: '"a"' })
})
