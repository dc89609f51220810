import { ref, watch } from 'vue'
import type { Ref } from 'vue'

type Callback = (entry: IntersectionObserverEntry) => void

/** Elements with the same margin and scroller share one observer, because the browser checks each observer in every frame. */
const watchers = new WeakMap<Element, Map<string, { observer: IntersectionObserver, callbacks: Map<Element, Callback> }>>()

function listen(element: Element, margin: string, callback: Callback) {
  const root = element.closest('.scroller')
  const key = root ?? document.documentElement
  const byMargin = watchers.get(key) ?? new Map()
  watchers.set(key, byMargin)
  let watcher = byMargin.get(margin)
  if (!watcher) {
    const callbacks = new Map<Element, Callback>()
    watcher = { callbacks, observer: new IntersectionObserver((entries) => { for (const entry of entries) callbacks.get(entry.target)?.(entry) }, { rootMargin: margin, root }) }
    byMargin.set(margin, watcher)
  }
  const { observer, callbacks } = watcher
  callbacks.set(element, callback)
  observer.observe(element)
  return () => {
    observer.unobserve(element)
    callbacks.delete(element)
    if (!callbacks.size) byMargin.delete(margin)
  }
}

/** Calls `changed` at first, and whenever the element comes into view or leaves it. `margin` extends the view. */
export function watchInView(element: Readonly<Ref<HTMLElement | null>>, changed: (entry: IntersectionObserverEntry) => void, margin: string) {
  watch(element, (now, _, onCleanup) => {
    if (now) onCleanup(listen(now, margin, changed))
  }, { flush: 'post', immediate: true })
}

/** Calls `seen` whenever the element comes near the visible part of the page. */
export const whenInView = (element: Readonly<Ref<HTMLElement | null>>, seen: () => void, margin = '400px') =>
  watchInView(element, ({ isIntersecting }) => { if (isIntersecting) seen() }, margin)

/** Whether any part of the element is visible. Animations stop while it isn't, because they would slow down scrolling. */
export function useInSight(element: Readonly<Ref<HTMLElement | null>>) {
  const isSeen = ref(true)
  watchInView(element, ({ isIntersecting }) => { isSeen.value = isIntersecting }, '0px')
  return isSeen
}
