import { computed, inject, onScopeDispose, ref, watch } from 'vue'
import type { Ref } from 'vue'
import { useIsInView } from '@/platform/inView'
import { isHoveredOrFocused, prefersReducedMotion } from '@/platform/mouse'
import { pageKey } from '@/platform/pages'
import { onTouchEnd } from './onTouchEnd'

/**
 * Calls `showNext` at intervals, for the slides of `root`. Stops while they are invisible, touched, hovered or focused.
 * `getInterval` returns milliseconds, or 0 for no automatic change.
 */
export function useAutoplay(root: Readonly<Ref<HTMLElement | null>>, getInterval: () => number, showNext: () => void) {
  const page = inject(pageKey, undefined)
  const isInView = useIsInView(root)
  const isTouched = ref(false)
  const canPlay = computed(
    () => getInterval() > 0 && !prefersReducedMotion() && isInView.value && page?.visible.value !== false,
  )
  const isPlaying = computed(() => canPlay.value && !isTouched.value)
  let timer: ReturnType<typeof setTimeout> | undefined

  /** Restarts the time until the next slide. */
  function restart() {
    clearTimeout(timer)
    if (isPlaying.value) timer = setTimeout(handleInterval, getInterval())
  }
  function handleInterval() {
    if (!isHoveredOrFocused(root.value!)) showNext()
    restart()
  }
  watch(isPlaying, restart, { immediate: true })
  onScopeDispose(() => clearTimeout(timer))

  function onTouchStart(event: TouchEvent) {
    isTouched.value = true
    onTouchEnd(event, () => {
      isTouched.value = false
    })
  }
  /** For `v-on`. None while nothing can play, because the browser would call them for every scroll of the page. */
  const touchListeners = computed(() => (canPlay.value ? { touchstartPassive: onTouchStart } : {}))

  return { restart, touchListeners }
}
