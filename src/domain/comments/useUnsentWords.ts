import { computed, shallowRef } from 'vue'
import { personal } from '@/session/personalStore'

type Words = Record<string, string>

const kept = personal('comments_unsent')
/** What lies further back nobody looks for any more. */
const MOST = 30

/**
 * What somebody is writing, in as many places as they like: about a post, to one person under it. The words are there again
 * after Back, a login or the app's end, until they were sent. `begun` runs with the first letter.
 */
export function useUnsentWords(place: () => string, begun: () => unknown) {
  const all = shallowRef(kept.getRecord<Words>() ?? {})

  function keep(at: string, words: string) {
    if (words && !all.value[at]) begun()
    const { [at]: _former, ...others } = kept.getRecord<Words>() ?? {}
    const entries = Object.entries(others)
    all.value = Object.fromEntries((words ? [...entries, [at, words]] : entries).slice(-MOST))
    kept.set(all.value)
  }

  return {
    words: computed({ get: () => all.value[place()] ?? '', set: typed => keep(place(), typed) }),
    /** For when they were sent: somebody may be writing in another place by then. */
    forget: (at: string) => keep(at, ''),
  }
}
