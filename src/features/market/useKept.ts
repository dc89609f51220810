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

  /** Answers the failure, if it was one. */
  async function load(): Promise<unknown> {
    const wanted = current.begin()
    const asked = name()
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
    }
  }

  return reactive({
    data: computed(() => answers.get(name())?.data),
    /** Why the newest answer isn't there. */
    problem: computed(() => problems.get(name())),
    /** When the data were true, in ms. */
    at: computed(() => answers.get(name())?.at),
    load,
  }) as Kept<Data>
}

export interface Kept<Data> {
  readonly data: Data | undefined
  readonly problem: Problem | undefined
  readonly at: number | undefined
  load: () => Promise<unknown>
}
