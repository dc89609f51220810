import { computed, shallowRef } from 'vue'
import { userStorage } from '@/session/userStorage'

type Words = Record<string, string>

const kept = userStorage('comments_unsent')
/** Older drafts are dropped. */
const MAX_DRAFTS = 30

/**
 * Keeps drafts of comments, one for each place: for a post, or for a reply to one user there. Drafts survive leaving
 * the page, a login and an app restart, until they are sent. `begun` runs with the first character.
 */
export function useUnsentWords(place: () => string, begun: () => unknown) {
  const all = shallowRef(kept.getRecord<Words>() ?? {})

  function keep(at: string, words: string) {
    if (words && !all.value[at]) begun()
    const { [at]: _former, ...others } = kept.getRecord<Words>() ?? {}
    const entries = Object.entries(others)
    all.value = Object.fromEntries((words ? [...entries, [at, words]] : entries).slice(-MAX_DRAFTS))
    kept.set(all.value)
  }

  return {
    words: computed({ get: () => all.value[place()] ?? '', set: typed => keep(place(), typed) }),
    /** Call this after sending. The user may be typing in another place by then. */
    forget: (at: string) => keep(at, ''),
  }
}
