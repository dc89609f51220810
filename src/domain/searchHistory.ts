import { useAppStore } from '@/session/store'
import { holdsDataOf, userStorage } from '@/session/userStorage'

interface Options {
  maxCount: number
  /** Shown until the user has searched for something. */
  suggestions?: readonly string[]
  /** Searches that differ only in case count as the same: "h100" replaces "H100". */
  ignoresCase?: boolean
}

/** The user's searches on a page, newest first. */
export function searchHistory(key: string, { maxCount, suggestions = [], ignoresCase }: Options) {
  const storedSearches = userStorage(key)
  const toKey = (text: string) => (ignoresCase ? text.toLowerCase() : text)

  function readStored(): string[] {
    const searches = storedSearches.get()
    return Array.isArray(searches) ? searches.filter(search => typeof search === 'string') : [...suggestions]
  }

  return {
    /** After a login has expired, the searches stay hidden until the user signs in again. */
    read: () => (holdsDataOf(useAppStore().uid ?? '') ? readStored() : [...suggestions]),
    add(words: string) {
      const text = words.trim()
      if (!text) return
      const others = readStored().filter(search => toKey(search) !== toKey(text))
      storedSearches.set([text, ...others].slice(0, maxCount))
    },
    /** Stores an empty history, so that the suggestions don't return. */
    clear: () => storedSearches.set([]),
  }
}
