/** Storage that survives a restart. Values can be any JSON. An unreadable entry counts as missing. */

/** Entries for which the phone has no room. They last for this run, and are written as soon as there is room. */
const waiting = new Map<string, string>()

/**
 * Blanks before an entry's JSON mark its kind, so that the mark can't get lost: one for data of the user, two for data that they would
 * hardly miss. The latter is removed first when the phone is full.
 */
export const PERSONAL = ' '
export const SPARE = '  '
export type Mark = typeof PERSONAL | typeof SPARE

function shelf(): Storage | undefined {
  try {
    return globalThis.localStorage
  } catch {
    return undefined // some browsers throw if storage is disabled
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

/** Returns whether there was anything to remove. */
function makeRoom() {
  const spare = findWritten(SPARE)
  for (const key of spare) shelf()!.removeItem(key)
  return spare.length > 0
}

function writeWaiting() {
  for (const [key, text] of waiting) {
    if (write(key, text) || (makeRoom() && write(key, text))) waiting.delete(key)
    else shelf()?.removeItem(key) // otherwise the next run would read the old value
  }
}

interface Vault {
  set: (key: string, text: string) => void
  remove: (key: string) => void
}

/** The entries of the vault. `null`: without a value. */
const safe = new Map<string, string | null>()
let vault: Vault | undefined

/** Moves these entries to a safer place than the others. A value that is still in the normal storage moves along. */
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

  getRecord<T extends object = Record<string, unknown>>(key: string): T | undefined {
    const value = storage.get(key)
    return typeof value === 'object' && !Array.isArray(value) ? value as T : undefined
  },

  /** Empty if the entry isn't a text. */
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

  /** The keys of all entries outside of the vault. */
  keys: () => [...new Set([...waiting.keys(), ...Object.keys(shelf() ?? {})])],

  /** Removes everything that belongs to the user. */
  removePersonal() {
    for (const [key, text] of waiting) if (text.startsWith(PERSONAL)) waiting.delete(key)
    for (const key of findWritten(PERSONAL)) shelf()!.removeItem(key)
  },
}

/** Runs after another tab has changed the storage. Returns a function that stops listening. */
export function onForeignChange(run: () => void) {
  const stop = new AbortController()
  window.addEventListener('storage', run, { signal: stop.signal })
  return () => stop.abort()
}
