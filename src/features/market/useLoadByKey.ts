import { computed, reactive, watch } from 'vue'
import { getServerTime } from '@/platform/serverTime'
import type { Problem } from '@/screen/problem'
import { useLoad } from '@/screen/useLoad'
import { useOutdatedSince } from './usePolling'

interface TimedData<Data> {
  value: Data
  /** Milliseconds, server time. */
  loadedAt: number
}

/**
 * `useLoad` for data that depend on a key, such as a category or a time range. The last reply for each key is cached, and
 * shown with its age when that key is chosen again.
 */
export function useLoadByKey<Data>(getKey: () => string, fetchData: () => Promise<Data>): LoadedByKey<Data> {
  /** Receives the error of the latest `load`, so that an earlier one doesn't report it, too. */
  let latestLoad: { error?: unknown } = {}
  const loaded = useLoad<TimedData<Data>>(async () => ({ data: { value: await fetchData(), loadedAt: getServerTime() } }), {
    lazy: true,
    onFailure: (error) => { latestLoad.error = error },
  })

  const cache = new Map<string, TimedData<Data>>()
  watch(getKey, (newKey, oldKey) => {
    if (loaded.data) cache.set(oldKey, loaded.data)
    const cached = cache.get(newKey)
    if (cached) loaded.setData(cached)
    else loaded.clear()
  }, { flush: 'sync' })

  async function load() {
    const currentLoad = latestLoad = {} as typeof latestLoad
    if (!loaded.data) loaded.clear() // shows the loading state on a retry
    await loaded.reload()
    return currentLoad.error
  }

  return reactive({
    data: computed(() => loaded.data?.value),
    problem: computed(() => loaded.failure),
    outdatedSince: useOutdatedSince(() => loaded.data?.loadedAt, () => loaded.failure !== undefined),
    load,
    refresh: async () => { if (!loaded.loading) await loaded.reload({ silent: true }) },
    put: (value: Data) => loaded.setData({ value, loadedAt: loaded.data?.loadedAt ?? getServerTime() }),
  }) as LoadedByKey<Data>
}

export interface LoadedByKey<Data> {
  readonly data: Data | undefined
  /** Why the last request failed. */
  readonly problem: Problem | undefined
  /** Time of the data in milliseconds, if they are outdated. */
  readonly outdatedSince: number | undefined
  /** Returns the error, if there was one. */
  load: () => Promise<unknown>
  /** For regular reloads: shows no error, and does nothing while another request is running. */
  refresh: () => Promise<void>
  /** Replaces the data, and ignores a running request. */
  put(data: Data): void
}
