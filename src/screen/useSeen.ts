import { ref, watch } from 'vue'

/** Milliseconds. Who goes back through several pages doesn't see those that are visible for a shorter time. */
const GLANCE_TIME = 300

/**
 * Whether the user sees what `isVisible` is about. What they have just opened counts at once, but not what they return
 * to.
 */
export function useSeen(isVisible: () => boolean) {
  const isSeen = ref(false)
  const see = () => {
    isSeen.value = true
  }
  let wasVisible = false
  watch(
    isVisible,
    (visible, _, onCleanup) => {
      isSeen.value = false
      if (!visible) return
      if (wasVisible) {
        const timer = setTimeout(see, GLANCE_TIME)
        onCleanup(() => clearTimeout(timer))
      } else {
        see()
        wasVisible = true
      }
    },
    { immediate: true, flush: 'sync' },
  )
  return isSeen
}
