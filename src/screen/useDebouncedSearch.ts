import { onScopeDispose, watch } from 'vue'
import type { WatchSource } from 'vue'

/** Searches while the user types, `pause` milliseconds after the last letter. `now` searches at once. */
export function useDebouncedSearch(words: WatchSource<string>, search: () => unknown, pause = 300) {
  let timer: ReturnType<typeof setTimeout> | undefined
  const stop = () => clearTimeout(timer)

  watch(words, () => {
    stop()
    timer = setTimeout(search, pause)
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
