import { useAppStore } from '@/session/store'
import { isKeptFor, userStorage } from '@/session/userStorage'

interface Options {
  most: number
  /** Shown until the user has searched for something. */
  suggested?: readonly string[]
  /** "h100" replaces "H100". */
  ignoresCase?: boolean
}

/** The user's searches on a page, newest first. */
export function searchHistory(key: string, { most, suggested = [], ignoresCase }: Options) {
  const stored = userStorage(key)
  const toKey = (words: string) => ignoresCase ? words.toLowerCase() : words

  function readStored(): string[] {
    const words = stored.get()
    return Array.isArray(words) ? words.filter(word => typeof word === 'string') : [...suggested]
  }

  return {
    /** After a login has expired, the searches stay hidden until the user signs in again. */
    read: () => isKeptFor(useAppStore().uid ?? '') ? readStored() : [...suggested],
    remember(words: string) {
      const text = words.trim()
      if (text) stored.set([text, ...readStored().filter(other => toKey(other) !== toKey(text))].slice(0, most))
    },
    /** The suggestions don't return afterwards. */
    forget: () => stored.set([]),
  }
}
