/** Storage that survives a restart. Values can be any JSON. An unreadable entry counts as missing. */

/**
 * Entries that couldn't be written because the phone's storage is full. They are lost at the next restart, unless there
 * is room before.
 */
const pending = new Map<string, string>()

/**
 * Marks for an entry, written as blanks before its JSON. `PERSONAL`: data of the user, removed when the user changes.
 * `EVICTABLE`: also personal, but can be loaded again, so it is removed when the storage is full.
 */
export const PERSONAL = ' '
export const EVICTABLE = '  '
export type Mark = typeof PERSONAL | typeof EVICTABLE

function getLocalStorage(): Storage | undefined {
  try {
    return globalThis.localStorage
  } catch {
    return undefined // some browsers throw if storage is disabled
  }
}

function write(key: string, text: string) {
  try {
    getLocalStorage()!.setItem(key, text)
    return true
  } catch {
    return false // full or forbidden
  }
}

/** Two blanks also begin with one, so `PERSONAL` finds all personal entries. */
const findKeys = (mark: Mark) =>
  Object.keys(getLocalStorage() ?? {}).filter(key => getLocalStorage()!.getItem(key)?.startsWith(mark))

/** Makes room. Returns whether there was anything to remove. */
function removeEvictable() {
  const keys = findKeys(EVICTABLE)
  for (const key of keys) getLocalStorage()!.removeItem(key)
  return keys.length > 0
}

function writePending() {
  for (const [key, text] of pending) {
    if (write(key, text) || (removeEvictable() && write(key, text))) pending.delete(key)
    else getLocalStorage()?.removeItem(key) // otherwise the next run would read the old value
  }
}

/** A safer place for some entries: the phone's keychain. */
interface Vault {
  set: (key: string, text: string) => void
  remove: (key: string) => void
}

/** A copy of the vault, which can't be read synchronously. `null`: without a value. */
const vaultEntries = new Map<string, string | null>()
let vault: Vault | undefined

/**
 * From now on, reads and writes these entries in the vault. A value that is still in the normal storage is moved there.
 */
export function moveToVault(entries: ReadonlyMap<string, string | null>, newVault: Vault) {
  vault = newVault
  for (const [key, text] of entries) {
    const plainValue = storage.get(key) // from the normal storage, because `vaultEntries` doesn't have the key yet
    storage.remove(key)
    vaultEntries.set(key, text)
    if (text === null && plainValue !== undefined) storage.set(key, plainValue)
  }
}

export const storage = {
  get<T = unknown>(key: string): T | undefined {
    const text = vaultEntries.has(key) ? vaultEntries.get(key) : (pending.get(key) ?? getLocalStorage()?.getItem(key))
    if (text == null) return undefined
    try {
      return (JSON.parse(text) ?? undefined) as T | undefined
    } catch {
      return undefined
    }
  },

  getRecord<T extends object = Record<string, unknown>>(key: string): T | undefined {
    const value = storage.get(key)
    return typeof value === 'object' && !Array.isArray(value) ? (value as T) : undefined
  },

  /** Empty if the entry isn't a text. */
  getText(key: string) {
    const value = storage.get(key)
    return typeof value === 'string' ? value : ''
  },

  /** Returns whether the value will survive a restart. Until then, `get` returns it in any case. */
  set(key: string, value: unknown, mark: Mark | '' = '') {
    if (value === undefined) {
      storage.remove(key)
      return true
    }
    const text = mark + JSON.stringify(value)
    if (vaultEntries.has(key)) {
      vaultEntries.set(key, text)
      vault!.set(key, text)
      return true
    }
    pending.set(key, text)
    writePending()
    return !pending.has(key)
  },

  remove(key: string) {
    if (vaultEntries.has(key)) {
      vaultEntries.set(key, null)
      return vault!.remove(key)
    }
    pending.delete(key)
    getLocalStorage()?.removeItem(key)
  },

  /** The keys of all entries outside of the vault. */
  keys: () => [...new Set([...pending.keys(), ...Object.keys(getLocalStorage() ?? {})])],

  /** Removes all entries with a mark, except for those in the vault. */
  removePersonal() {
    for (const [key, text] of pending) if (text.startsWith(PERSONAL)) pending.delete(key)
    for (const key of findKeys(PERSONAL)) getLocalStorage()!.removeItem(key)
  },
}

/** Runs after another tab has changed the storage. Returns a function that stops listening. */
export function onOtherTabChange(run: () => void) {
  const controller = new AbortController()
  window.addEventListener('storage', run, { signal: controller.signal })
  return () => controller.abort()
}
