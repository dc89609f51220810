import { computed, reactive, shallowReactive } from 'vue'
import { getServerTime } from '@/platform/serverTime'
import { toProblem } from '@/screen/problem'
import type { Problem } from '@/screen/problem'
import { useCurrent } from '@/screen/useCurrent'
import { useLate } from './useFresh'

/**
 * Loads what is shown under a changing name: a category, a range of time. Each name keeps its newest answer, so that who
 * comes back to it sees it at once; an answer never stands under another name.
 */
export function useKept<Data>(name: () => string, ask: () => Promise<Data>): Kept<Data> {
  const answers = shallowReactive(new Map<string, { data: Data, at: number }>())
  const problems = shallowReactive(new Map<string, Problem>())
  const current = useCurrent()

  /** The newest question, until its answer is there. */
  let asking: object | undefined

  async function fetch(): Promise<unknown> {
    const wanted = current.begin()
    const asked = name()
    const own = asking = {}
    try {
      const data = await ask()
      if (wanted.isOutdatedByLogin()) return await fetch()
      if (!wanted()) return
      answers.set(asked, { data, at: getServerTime() })
      problems.delete(asked)
    } catch (error) {
      if (wanted.isOutdatedByLogin()) return await fetch()
      if (!wanted()) return
      problems.set(asked, await toProblem(error))
      return error
    } finally {
      if (asking === own) asking = undefined
    }
  }

  function load() {
    if (!answers.has(name())) problems.delete(name()) // whoever tries again sees that it is loading
    return fetch()
  }

  function put(data: Data) {
    current.cancel()
    asking = undefined
    answers.set(name(), { data, at: answers.get(name())?.at ?? getServerTime() })
  }

  // The clock must not overtake what somebody waits for.
  const refresh = async () => asking ? undefined : fetch()

  return reactive({
    data: computed(() => answers.get(name())?.data),
    problem: computed(() => problems.get(name())),
    late: useLate(() => answers.get(name())?.at, () => problems.has(name())),
    load,
    refresh,
    put,
  }) as Kept<Data>
}

export interface Kept<Data> {
  readonly data: Data | undefined
  /** Why the newest answer isn't there. */
  readonly problem: Problem | undefined
  /** When the data were true, in ms, if they are old. */
  readonly late: number | undefined
  /** Answers the failure, if it was one. */
  load: () => Promise<unknown>
  /** Loads unless an answer is on its way. */
  refresh: () => Promise<unknown>
  /** Knows better than an answer that is still under way. */
  put(data: Data): void
}
