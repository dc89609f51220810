// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { dropSecondTaps, isSecondTap } from './doubleTap'

vi.mock('./page', () => ({ topLayer: () => document.body.dataset.layer }))
vi.mock('./stack', () => ({ topPage: () => 'page' }))

dropSecondTaps()

/** A tap at this time in milliseconds. Returns whether it reaches the element, and whether a handler sees a second tap. */
function tap(element: Element, time: number, position = 100) {
  const seen = vi.fn(isSecondTap)
  element.addEventListener('click', seen, { once: true })
  const click = new MouseEvent('click', { bubbles: true, cancelable: true, detail: 1, clientX: position })
  Object.defineProperty(click, 'timeStamp', { value: time })
  element.dispatchEvent(click)
  element.removeEventListener('click', seen)
  return seen.mock.results[0]?.value as boolean | undefined
}

let start = 0

// Each case: the tapped element, for each tap its time and position, and for each whether handlers see a second tap. `undefined`: the tap is dropped.
test.each([
  ['a button that does the same again, such as +', '<button>', [[0, 100], [150, 100], [600, 100]], [false, true, false]],
  ['two buttons side by side', '<button>', [[0, 100], [150, 140]], [false, false]],
  ['a switch', '<input type="checkbox">', [[0, 100], [150, 100], [600, 100]], [false, undefined, false]],
  ['the label of a checkbox', '<label><input type="checkbox"></label>', [[0, 100], [150, 100], [600, 100]], [false, undefined, false]],
  ['a folded part', '<button aria-expanded="false">', [[0, 100], [150, 100]], [false, undefined]],
])('a double tap on %s', (_, html, taps, expected) => {
  document.body.innerHTML = html
  start += 10_000
  expect(taps.map(([time, position]) => tap(document.body.firstElementChild!, start + time!, position))).toEqual(expected)
})

test('a second tap doesn\'t reach what the first one has opened', () => {
  document.body.innerHTML = '<button></button>'
  const button = document.body.firstElementChild!
  tap(button, 100_000)
  document.body.dataset.layer = 'sheet'
  expect({ second: tap(button, 100_150), later: tap(button, 100_600) }).toEqual({ second: undefined, later: false })
})
