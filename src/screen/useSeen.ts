import { ref, watch } from 'vue'

/** Milliseconds. Who goes back through several pages doesn't see those that are visible for a shorter time. */
const GLANCE_TIME = 300

/** Whether the user sees what `isVisible` is about. What is visible from the start counts at once: it was opened. */
export function useSeen(isVisible: () => boolean) {
  const isSeen = ref(isVisible())
  watch(
    isVisible,
    (visible, _, onCleanup) => {
      isSeen.value = false
      if (!visible) return
      const timer = setTimeout(() => {
        isSeen.value = true
      }, GLANCE_TIME)
      onCleanup(() => clearTimeout(timer))
    },
    { flush: 'sync' },
  )
  return isSeen
}
