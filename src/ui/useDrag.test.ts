import { expect, test } from 'vitest'
import { useDrag } from './useDrag'

const touch = (clientX: number, clientY: number) => {
  const touchOnButton = { clientX, clientY }
  const touchOnPage = { clientX: 0, clientY: 0 }
  return { touches: [touchOnPage, touchOnButton], targetTouches: [touchOnButton] } as unknown as TouchEvent
}

test("the button ignores a second finger on the page, and the click after a drag isn't a tap", () => {
  const offsets: { x: number; y: number }[] = []
  const startDrag = () => (offset: { x: number; y: number }) => offsets.push(offset)
  const { listeners, isTap } = useDrag(startDrag)
  listeners.touchstart(touch(300, 700))
  listeners.touchmove(touch(303, 702))
  expect(isTap()).toBe(true) // a finger may move a little during a tap

  listeners.touchstart(touch(300, 700))
  listeners.touchmove(touch(290, 650))
  expect(offsets).toEqual([{ x: -10, y: -50 }])
  expect(isTap()).toBe(false) // the click at the end of the drag
  expect(isTap()).toBe(true) // the next click
})
