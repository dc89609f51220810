/**
 * What the phone remembers between two runs, under plain keys.
 * Values of any JSON shape; an entry that can't be read counts as missing.
 */

/** What the phone has no room for: it lasts for this run at least, and is written as soon as there is some. */
const waiting = new Map<string, string>()

/**
 * Blanks before an entry's text say what it is. JSON doesn't mind them, and nothing can part them from the entry: one stands
 * before what belongs to a person, two before what they would hardly miss. That goes first when the phone is full.
 */
export const PERSONAL = ' '
export const SPARE = '  '
export type Mark = typeof PERSONAL | typeof SPARE

function shelf(): Storage | undefined {
  try {
    return globalThis.localStorage
  } catch {
    return undefined // a browser that keeps nothing refuses even the look
  }
}

function write(key: string, text: string) {
  try {
    shelf()!.setItem(key, text)
    return true
  } catch {
    return false // full or forbidden
  }
}

const findWritten = (mark: Mark) => Object.keys(shelf() ?? {}).filter(key => shelf()!.getItem(key)?.startsWith(mark))

/** Answers whether there was something to spare. */
function makeRoom() {
  const spare = findWritten(SPARE)
  for (const key of spare) shelf()!.removeItem(key)
  return spare.length > 0
}

function writeWaiting() {
  for (const [key, text] of waiting) {
    if (write(key, text) || (makeRoom() && write(key, text))) waiting.delete(key)
    else shelf()?.removeItem(key) // or the next run would take the old value for the newest
  }
}

interface Vault {
  set: (key: string, text: string) => void
  remove: (key: string) => void
}

/** What lies in the vault, also when that is nothing. */
const safe = new Map<string, string | null>()
let vault: Vault | undefined

/** From now on these entries lie in a safer place than the others. What is there already comes along. */
export function keepSafely(entries: ReadonlyMap<string, string | null>, own: Vault) {
  vault = own
  for (const [key, text] of entries) {
    const openly = storage.get(key)
    storage.remove(key)
    safe.set(key, text)
    if (text === null && openly !== undefined) storage.set(key, openly)
  }
}

export const storage = {
  get<T = unknown>(key: string): T | undefined {
    const text = safe.has(key) ? safe.get(key) : waiting.get(key) ?? shelf()?.getItem(key)
    if (text == null) return undefined
    try {
      return (JSON.parse(text) ?? undefined) as T | undefined
    } catch {
      return undefined
    }
  },

  /** Like `get`, for an entry that must be a record. */
  getRecord<T extends object = Record<string, unknown>>(key: string): T | undefined {
    const value = storage.get(key)
    return typeof value === 'object' && !Array.isArray(value) ? value as T : undefined
  },

  /** Like `get`, for an entry that must be a text; empty when it isn't. */
  getText(key: string) {
    const value = storage.get(key)
    return typeof value === 'string' ? value : ''
  },

  set(key: string, value: unknown, mark: Mark | '' = '') {
    if (value === undefined) return storage.remove(key)
    const text = mark + JSON.stringify(value)
    if (safe.has(key)) {
      safe.set(key, text)
      return vault!.set(key, text)
    }
    waiting.set(key, text)
    writeWaiting()
  },

  remove(key: string) {
    if (safe.has(key)) {
      safe.set(key, null)
      return vault!.remove(key)
    }
    waiting.delete(key)
    shelf()?.removeItem(key)
  },

  /** Of all entries, but for those in the vault. */
  keys: () => [...new Set([...waiting.keys(), ...Object.keys(shelf() ?? {})])],

  /** Whatever belongs to a person. */
  removePersonal() {
    for (const [key, text] of waiting) if (text.startsWith(PERSONAL)) waiting.delete(key)
    for (const key of findWritten(PERSONAL)) shelf()!.removeItem(key)
  },
}

/** Runs after another tab of the browser has changed something. Answers how to stop. */
export function onForeignChange(run: () => void) {
  const stop = new AbortController()
  window.addEventListener('storage', run, { signal: stop.signal })
  return () => stop.abort()
}
