import { onScopeDispose, watch } from 'vue'
import type { WatchSource } from 'vue'

/** Searches while the user types, `delay` milliseconds after the last letter. `now` searches at once. */
export function useDebouncedSearch(keyword: WatchSource<string>, search: () => unknown, delay = 300) {
  let timer: ReturnType<typeof setTimeout> | undefined
  const stop = () => clearTimeout(timer)

  watch(keyword, () => {
    stop()
    timer = setTimeout(search, delay)
  }, { flush: 'sync' })
  onScopeDispose(stop)

  return {
    stop,
    now() {
      stop()
      return search()
    },
  }
}
