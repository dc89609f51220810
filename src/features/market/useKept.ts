import { computed, reactive, shallowReactive } from 'vue'
import { toProblem } from '@/screen/problem'
import type { Problem } from '@/screen/problem'
import { useCurrent } from '@/screen/useCurrent'

/**
 * Loads what is shown under a changing name: a category, a range of time. Each name keeps its newest answer, so that who
 * comes back to it sees it at once; an answer never stands under another name.
 */
export function useKept<Data>(name: () => string, ask: () => Promise<Data>) {
  const answers = shallowReactive(new Map<string, { data: Data, at: number }>())
  const problems = shallowReactive(new Map<string, Problem>())
  const current = useCurrent()

  /** The newest question, until its answer is there. */
  let asking: object | undefined

  /** Answers the failure, if it was one. */
  async function load(): Promise<unknown> {
    const wanted = current.begin()
    const asked = name()
    const own = asking = {}
    try {
      const data = await ask()
      if (wanted.isOutdatedByLogin()) return await load()
      if (!wanted()) return
      answers.set(asked, { data, at: Date.now() })
      problems.delete(asked)
    } catch (error) {
      if (wanted.isOutdatedByLogin()) return await load()
      if (!wanted()) return
      problems.set(asked, await toProblem(error))
      return error
    } finally {
      if (asking === own) asking = undefined
    }
  }

  // The clock must not overtake what somebody waits for.
  const refresh = async () => asking ? undefined : load()

  return reactive({
    data: computed(() => answers.get(name())?.data),
    /** Why the newest answer isn't there. */
    problem: computed(() => problems.get(name())),
    /** When the data were true, in ms. */
    at: computed(() => answers.get(name())?.at),
    load,
    refresh,
  }) as Kept<Data>
}

export interface Kept<Data> {
  readonly data: Data | undefined
  readonly problem: Problem | undefined
  readonly at: number | undefined
  load: () => Promise<unknown>
  /** Loads unless an answer is on its way. */
  refresh: () => Promise<unknown>
}
