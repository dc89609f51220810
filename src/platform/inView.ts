import { ref, watch } from 'vue'
import type { Ref } from 'vue'

type Callback = (entry: IntersectionObserverEntry) => void

interface SharedObserver {
  observer: IntersectionObserver
  callbacks: Map<Element, Callback>
}

/**
 * Milliseconds between two checks of an element. Checking dozens of them in every frame would slow down scrolling.
 * Safari does it nevertheless.
 */
const CHECK_INTERVAL = 100

/** One observer per scroller and margin for all elements, because each observer takes the browser some time. */
const observersByScroller = new WeakMap<Element, Map<string, SharedObserver>>()

function observe(element: Element, margin: string, callback: Callback) {
  const root = element.closest('.scroller')
  const key = root ?? document.documentElement
  const observersByMargin = observersByScroller.get(key) ?? new Map<string, SharedObserver>()
  observersByScroller.set(key, observersByMargin)
  let shared = observersByMargin.get(margin)
  if (!shared) {
    const callbacks = new Map<Element, Callback>()
    const callAll = (entries: IntersectionObserverEntry[]) => {
      for (const entry of entries) callbacks.get(entry.target)?.(entry)
    }
    const options: IntersectionObserverInit & { delay: number } = { rootMargin: margin, root, delay: CHECK_INTERVAL }
    shared = { callbacks, observer: new IntersectionObserver(callAll, options) }
    observersByMargin.set(margin, shared)
  }
  const { observer, callbacks } = shared
  callbacks.set(element, callback)
  observer.observe(element)
  return () => {
    observer.unobserve(element)
    callbacks.delete(element)
    if (!callbacks.size) observersByMargin.delete(margin)
  }
}

/** Calls `onChange` at first, and whenever the element comes into view or leaves it. `margin` extends the view. */
export function watchInView(
  element: Readonly<Ref<HTMLElement | null>>,
  onChange: (entry: IntersectionObserverEntry) => void,
  margin: string,
) {
  watch(
    element,
    (currentElement, _, onCleanup) => {
      if (currentElement) onCleanup(observe(currentElement, margin, onChange))
    },
    { flush: 'post', immediate: true },
  )
}

/** Calls `onInView` whenever the element comes near the visible part of the page. */
export const whenInView = (element: Readonly<Ref<HTMLElement | null>>, onInView: () => void, margin = '400px') =>
  watchInView(
    element,
    ({ isIntersecting }) => {
      if (isIntersecting) onInView()
    },
    margin,
  )

/**
 * Whether any part of the element is visible. Animations stop while it isn't, because they would slow down scrolling.
 */
export function useIsInView(element: Readonly<Ref<HTMLElement | null>>) {
  const isInView = ref(true)
  watchInView(
    element,
    ({ isIntersecting }) => {
      isInView.value = isIntersecting
    },
    '0px',
  )
  return isInView
}
