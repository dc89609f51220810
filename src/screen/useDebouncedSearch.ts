import { onScopeDispose, toValue, watch } from 'vue'
import type { MaybeRefOrGetter } from 'vue'

/**
 * Searches while the user types, `delay` milliseconds after the last letter. `searchNow` searches at once. Blanks
 * around the words change nothing.
 */
export function useDebouncedSearch(keyword: MaybeRefOrGetter<string>, search: () => unknown, delay = 300) {
  let timer: ReturnType<typeof setTimeout> | undefined
  const cancel = () => clearTimeout(timer)

  watch(
    () => toValue(keyword).trim(),
    () => {
      cancel()
      timer = setTimeout(search, delay)
    },
    { flush: 'sync' },
  )
  onScopeDispose(cancel)

  return {
    cancel,
    searchNow() {
      cancel()
      return search()
    },
  }
}
