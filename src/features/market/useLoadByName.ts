import { computed, reactive, watch } from 'vue'
import { getServerTime } from '@/platform/serverTime'
import type { Problem } from '@/screen/problem'
import { useLoad } from '@/screen/useLoad'
import { useLate } from './useFresh'

interface Dated<Data> {
  answer: Data
  /** In ms, by the server's clock. */
  at: number
}

/**
 * `useLoad` for prices that are shown under a changing name: a category, a range of time. Each name keeps its newest answer,
 * so that who comes back to it sees it at once, and how old it is.
 */
export function useLoadByName<Data>(name: () => string, ask: () => Promise<Data>): LoadedByName<Data> {
  let newest: { error?: unknown } = {}
  const loaded = useLoad<Dated<Data>>(async () => ({ data: { answer: await ask(), at: getServerTime() } }), { lazy: true, onFailure: (error) => { newest.error = error } })

  const others = new Map<string, Dated<Data>>()
  watch(name, (now, before) => {
    if (loaded.data) others.set(before, loaded.data)
    const known = others.get(now)
    if (known) loaded.put(known)
    else loaded.clear()
  }, { flush: 'sync' })

  async function load() {
    const own = newest = {} as typeof newest
    if (!loaded.data) loaded.clear() // whoever tries again sees that it is loading
    await loaded.reload()
    return own.error
  }

  return reactive({
    data: computed(() => loaded.data?.answer),
    problem: computed(() => loaded.failure),
    late: useLate(() => loaded.data?.at, () => loaded.failure !== undefined),
    load,
    refresh: async () => { if (!loaded.loading) await loaded.reloadQuietly() },
    put: (answer: Data) => loaded.put({ answer, at: loaded.data?.at ?? getServerTime() }),
  }) as LoadedByName<Data>
}

export interface LoadedByName<Data> {
  readonly data: Data | undefined
  /** Why the newest answer isn't there. */
  readonly problem: Problem | undefined
  /** When the data were true, in ms, if they are old. */
  readonly late: number | undefined
  /** Answers the failure, if it was one. */
  load: () => Promise<unknown>
  /** For the clock: it says nothing, and overtakes nothing that somebody waits for. */
  refresh: () => Promise<void>
  /** Knows better than an answer that is still under way. */
  put(data: Data): void
}
