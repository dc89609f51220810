import { ref, watch } from 'vue'
import type { Ref } from 'vue'

type Hear = (entry: IntersectionObserverEntry) => void

/** One watcher for all that are watched alike: a long feed has hundreds of parts, and the browser looks after each watcher in every frame. */
const watchers = new WeakMap<Element, Map<string, { observer: IntersectionObserver, ears: Map<Element, Hear> }>>()

function listen(element: Element, margin: string, hear: Hear) {
  const root = element.closest('.scroller')
  const key = root ?? document.documentElement
  const known = watchers.get(key) ?? new Map()
  watchers.set(key, known)
  let watcher = known.get(margin)
  if (!watcher) {
    const ears = new Map<Element, Hear>()
    watcher = { ears, observer: new IntersectionObserver((entries) => { for (const entry of entries) ears.get(entry.target)?.(entry) }, { rootMargin: margin, root }) }
    known.set(margin, watcher)
  }
  const { observer, ears } = watcher
  ears.set(element, hear)
  observer.observe(element)
  return () => {
    observer.unobserve(element)
    ears.delete(element)
    if (!ears.size) known.delete(margin)
  }
}

/** Tells, at first and whenever it changes, whether the element is near the part of the page that is in sight. */
export function watchInView(element: Readonly<Ref<HTMLElement | null>>, changed: (entry: IntersectionObserverEntry) => void, margin: string) {
  watch(element, (now, _, stopWith) => {
    if (now) stopWith(listen(now, margin, changed))
  }, { flush: 'post', immediate: true })
}

/** Calls `seen` whenever the element comes near the part of the page that is in sight. */
export const whenInView = (element: Readonly<Ref<HTMLElement | null>>, seen: () => void, margin = '400px') =>
  watchInView(element, ({ isIntersecting }) => { if (isIntersecting) seen() }, margin)

/** Whether any of it can be seen. What turns by itself rests meanwhile, or everybody who scrolls past pays for it. */
export function useInSight(element: Readonly<Ref<HTMLElement | null>>) {
  const isSeen = ref(true)
  watchInView(element, ({ isIntersecting }) => { isSeen.value = isIntersecting }, '0px')
  return isSeen
}
