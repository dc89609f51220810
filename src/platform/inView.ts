import { watch } from 'vue'
import type { Ref } from 'vue'

/** Calls `seen` whenever the element comes near the part of the page that is in sight. */
export function whenInView(element: Readonly<Ref<HTMLElement | null>>, seen: () => void, margin = '400px') {
  watch(element, (now, _, stopWith) => {
    if (!now) return
    const watcher = new IntersectionObserver((entries) => {
      if (entries.at(-1)!.isIntersecting) seen()
    }, { rootMargin: margin, root: now.closest('.scroller') })
    watcher.observe(now)
    stopWith(() => watcher.disconnect())
  }, { flush: 'post', immediate: true })
}
