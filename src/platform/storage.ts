/**
 * What the phone remembers between two runs, under plain keys.
 * Values of any JSON shape; an entry that can't be read counts as missing.
 */
const memory = new Map<string, string>()

function shelf(): Pick<Storage, 'getItem' | 'setItem' | 'removeItem'> | undefined {
  try {
    return globalThis.localStorage
  } catch {
    return undefined // a browser that keeps nothing refuses even the look
  }
}

interface Vault {
  set: (key: string, text: string) => void
  remove: (key: string) => void
}

const safeKeys = new Set<string>()
let vault: Vault | undefined

/** From now on these entries lie in a safer place than the others. What is there already comes along. */
export function keepSafely(entries: ReadonlyMap<string, string | null>, own: Vault) {
  vault = own
  for (const [key, text] of entries) {
    const openly = storage.get(key)
    storage.remove(key)
    safeKeys.add(key)
    if (text !== null) memory.set(key, text)
    else if (openly !== undefined) storage.set(key, openly)
  }
}

export const storage = {
  get<T = unknown>(key: string): T | undefined {
    const text = memory.get(key) ?? shelf()?.getItem(key)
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

  set(key: string, value: unknown) {
    if (value === undefined) return storage.remove(key)
    const text = JSON.stringify(value)
    if (safeKeys.has(key)) {
      memory.set(key, text)
      return vault!.set(key, text)
    }
    memory.delete(key)
    try {
      const kept = shelf()
      if (!kept) throw new Error('no storage')
      kept.setItem(key, text)
    } catch {
      memory.set(key, text) // full or forbidden: it lasts for this run at least
    }
  },

  remove(key: string) {
    memory.delete(key)
    if (safeKeys.has(key)) return vault!.remove(key)
    try {
      shelf()?.removeItem(key)
    } catch { /* nothing was kept there */ }
  },
}

/** Runs after another tab of the browser has changed something. Answers how to stop. */
export function onForeignChange(run: () => void) {
  const stop = new AbortController()
  window.addEventListener('storage', run, { signal: stop.signal })
  return () => stop.abort()
}
