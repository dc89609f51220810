import { isKeptFor, personal } from '@/session/personalStore'
import { useAppStore } from '@/session/store'

interface Options {
  most: number
  /** Stand there until something else does. */
  suggested?: readonly string[]
  /** "h100" takes the place of "H100". */
  ignoresCase?: boolean
}

/** What the person has searched for somewhere, the newest first. */
export function searchHistory(key: string, { most, suggested = [], ignoresCase }: Options) {
  const kept = personal(key)
  const toKey = (words: string) => ignoresCase ? words.toLowerCase() : words

  function readKept(): string[] {
    const words = kept.get()
    return Array.isArray(words) ? words.filter(word => typeof word === 'string') : [...suggested]
  }

  return {
    /** Whose login has ended sees them again after signing in: until then nobody knows who holds the phone. */
    read: () => isKeptFor(useAppStore().uid ?? '') ? readKept() : [...suggested],
    remember(words: string) {
      const text = words.trim()
      if (text) kept.set([text, ...readKept().filter(other => toKey(other) !== toKey(text))].slice(0, most))
    },
    /** The suggestions don't come back. */
    forget: () => kept.set([]),
  }
}
