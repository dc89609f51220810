// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { createApp, h, nextTick, ref } from 'vue'
import type { Ref } from 'vue'
import type { watchInView } from '@/platform/inView'
import ColumnPart from './ColumnPart.vue'

const watched = vi.hoisted(
  () => [] as { element: Readonly<Ref<HTMLElement | null>>; onChange: Parameters<typeof watchInView>[1] }[],
)
vi.mock('@/platform/inView', () => ({
  watchInView: ((element, onChange) => {
    watched.push({ element, onChange })
  }) satisfies typeof watchInView,
}))

/** Each card is 100 pixels high. */
const getHeight = (part: HTMLElement) => Number.parseFloat(part.style.height) || part.childElementCount * 100

/** Puts all parts `top` pixels below the top of the screen. */
const placeParts = (top: number) =>
  vi.spyOn(HTMLElement.prototype, 'getBoundingClientRect').mockImplementation(function (this: HTMLElement) {
    return new DOMRect(0, top, 0, getHeight(this))
  })

/** Reports to a part whether it is near the screen, as the browser does. */
const report = (part: HTMLElement, isIntersecting: boolean) =>
  watched.find(({ element }) => element.value === part)!.onChange({ isIntersecting } as IntersectionObserverEntry)

/** Shows a part with `count` cards, and one with a single card below it. Without cards, the upper part disappears. */
function showParts(count: Ref<number>) {
  const shared = { heights: new Map(), removals: new Map() }
  const showPart = (name: string, cards: number) =>
    h(ColumnPart, { key: name, name, count: cards, shared, margin: 1000 }, () =>
      Array.from({ length: cards }, () => h('article')),
    )
  const root = document.createElement('div')
  createApp(() => [count.value ? showPart('upper', count.value) : undefined, showPart('lower', 1)]).mount(root)
  return {
    getUpper: () => root.querySelector<HTMLElement>('.part')!,
    lower: root.querySelector<HTMLElement>('.part:last-child')!,
  }
}

test("the space of removed cards is as high as all cards, also of those that arrived after the browser's report", async () => {
  placeParts(-2000)
  const count = ref(1)
  const { getUpper, lower } = showParts(count)
  report(getUpper(), false)
  count.value = 3
  await nextTick()
  report(lower, true)
  await nextTick()
  expect(getUpper().childElementCount).toBe(0)
  expect(getHeight(getUpper())).toBe(300)

  count.value = 0
  await nextTick()
  count.value = 2
  await nextTick()
  expect(getHeight(getUpper())).toBe(200)
})

test('the visible cards of a page stay when it was hidden and appears again', async () => {
  placeParts(0)
  const { getUpper, lower } = showParts(ref(2))
  report(getUpper(), false)
  report(lower, true)
  await nextTick()
  expect(getUpper().childElementCount).toBe(2)
})
