import { personal } from '@/session/personalStore'

/** What the person has searched for somewhere, the newest first. `suggested` stands there until something else does. */
export function searchHistory(key: string, { most, suggested = [] }: { most: number, suggested?: readonly string[] }) {
  const kept = personal(key)

  function read(): string[] {
    const words = kept.get()
    return Array.isArray(words) ? words.filter(word => typeof word === 'string') : [...suggested]
  }

  return {
    read,
    remember(words: string) {
      const text = words.trim()
      if (text) kept.set([text, ...read().filter(other => other !== text)].slice(0, most))
    },
    /** The suggestions don't come back. */
    forget: () => kept.set([]),
  }
}
