import { ref, watch } from 'vue'
import { useOutdatedData } from './useOutdatedData'

/**
 * An empty list may have got rows by now, such as the user's first one. True once a reload takes longer than a moment:
 * until the reply, the list no longer says that it is empty.
 */
export function useOutdatedEmptyState(isLoading: () => boolean) {
  const isOutdated = ref(false)
  const emptyState = useOutdatedData(() => {
    isOutdated.value = true
  })
  watch(
    isLoading,
    loading => {
      isOutdated.value = false
      if (loading) emptyState.markOutdated()
      else emptyState.forget()
    },
    { immediate: true },
  )
  return isOutdated
}
