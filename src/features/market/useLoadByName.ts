import { computed, reactive, watch } from 'vue'
import { getServerTime } from '@/platform/serverTime'
import type { Problem } from '@/screen/problem'
import { useLoad } from '@/screen/useLoad'
import { useLate } from './useFresh'

interface Dated<Data> {
  value: Data
  /** Milliseconds, server time. */
  at: number
}

/**
 * `useLoad` for data under a changing name, such as a category or a time range. The last response for each name is
 * cached, and shown with its age when that name is chosen again.
 */
export function useLoadByName<Data>(name: () => string, fetchData: () => Promise<Data>): LoadedByName<Data> {
  let latestLoad: { error?: unknown } = {}
  const loaded = useLoad<Dated<Data>>(async () => ({ data: { value: await fetchData(), at: getServerTime() } }), { lazy: true, onFailure: (error) => { latestLoad.error = error } })

  const cache = new Map<string, Dated<Data>>()
  watch(name, (now, before) => {
    if (loaded.data) cache.set(before, loaded.data)
    const cached = cache.get(now)
    if (cached) loaded.put(cached)
    else loaded.clear()
  }, { flush: 'sync' })

  async function load() {
    const thisLoad = latestLoad = {} as typeof latestLoad
    if (!loaded.data) loaded.clear() // shows the loading state on a retry
    await loaded.reload()
    return thisLoad.error
  }

  return reactive({
    data: computed(() => loaded.data?.value),
    problem: computed(() => loaded.failure),
    late: useLate(() => loaded.data?.at, () => loaded.failure !== undefined),
    load,
    refresh: async () => { if (!loaded.loading) await loaded.reload({ silent: true }) },
    put: (value: Data) => loaded.put({ value, at: loaded.data?.at ?? getServerTime() }),
  }) as LoadedByName<Data>
}

export interface LoadedByName<Data> {
  readonly data: Data | undefined
  /** Why the last request failed. */
  readonly problem: Problem | undefined
  /** Time of the data in milliseconds, if they are old. */
  readonly late: number | undefined
  /** Returns the error, if there was one. */
  load: () => Promise<unknown>
  /** For regular reloads: shows no error, and does nothing while another request is running. */
  refresh: () => Promise<void>
  /** Replaces the data, and ignores a running request. */
  put(data: Data): void
}
