import { onScopeDispose, watch } from 'vue'
import type { WatchSource } from 'vue'

/** Searches while the user types, `delay` milliseconds after the last letter. `searchNow` searches at once. */
export function useDebouncedSearch(keyword: WatchSource<string>, search: () => unknown, delay = 300) {
  let timer: ReturnType<typeof setTimeout> | undefined
  const cancel = () => clearTimeout(timer)

  watch(keyword, () => {
    cancel()
    timer = setTimeout(search, delay)
  }, { flush: 'sync' })
  onScopeDispose(cancel)

  return {
    cancel,
    searchNow() {
      cancel()
      return search()
    },
  }
}
