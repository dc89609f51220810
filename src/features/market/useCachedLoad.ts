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
 * `useLoad` for data that depend on a key, such as a category or a time range. It loads only when `load` is called.
 * When the key changes, the data of the old key disappear. The last reply for each key is cached, and shown with its
 * age when that key is chosen again.
 */
export function useCachedLoad<Data>(getKey: () => string, fetchData: () => Promise<Data>): CachedLoad<Data> {
  interface LoadResult {
    error?: unknown
  }
  /** Receives the error of the latest `load`. An earlier one that is still waiting gets none. */
  let latestResult: LoadResult = {}
  const loaded = useLoad<TimedData<Data>>(
    async () => ({ data: { value: await fetchData(), loadedAt: getServerTime() } }),
    {
      lazy: true,
      onFailure: error => {
        latestResult.error = error
      },
    },
  )

  const cache = new Map<string, TimedData<Data>>()
  watch(
    getKey,
    (newKey, oldKey) => {
      if (loaded.data) cache.set(oldKey, loaded.data)
      const cached = cache.get(newKey)
      if (cached) loaded.setData(cached)
      else loaded.clear()
    },
    { flush: 'sync' },
  )

  async function load({ silent = false } = {}) {
    if (silent) {
      if (!loaded.loading) await loaded.reload({ silent })
      return undefined
    }
    const result: LoadResult = {}
    latestResult = result
    if (!loaded.data) loaded.clear() // shows the loading state on a retry
    await loaded.reload()
    return result.error
  }

  return reactive({
    data: computed(() => loaded.data?.value),
    failure: computed(() => loaded.failure),
    outdatedSince: useOutdatedSince(
      () => loaded.data?.loadedAt,
      () => loaded.failure !== undefined,
    ),
    load,
    setData: (value: Data) => loaded.setData({ value, loadedAt: loaded.data?.loadedAt ?? getServerTime() }),
  }) as CachedLoad<Data>
}

export interface CachedLoad<Data> {
  readonly data: Data | undefined
  /** The last request's error, also while older data is shown. */
  readonly failure: Problem | undefined
  /** Time of the data in milliseconds, if they are outdated. */
  readonly outdatedSince: number | undefined
  /**
   * Returns the error, if there was one, so that the caller can show it. `silent`, for reloads that the user hasn't
   * requested: returns no error, and does nothing while another request is running.
   */
  load: (options?: { silent?: boolean }) => Promise<unknown>
  /** Replaces the data, and ignores a running request. */
  setData(data: Data): void
}
