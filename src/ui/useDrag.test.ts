import { expect, test } from 'vitest'
import { useDrag } from './useDrag'

const touch = (clientX: number, clientY: number) => {
  const touchOnButton = { clientX, clientY }
  return { touches: [{ clientX: 0, clientY: 0 }, touchOnButton], targetTouches: [touchOnButton] } as unknown as TouchEvent
}

test('the button ignores a second finger on the page, and the click after a drag isn\'t a tap', () => {
  const offsets: { x: number, y: number }[] = []
  const { listeners, isTap } = useDrag(() => offset => offsets.push(offset))
  listeners.touchstart(touch(300, 700))
  listeners.touchmove(touch(303, 702))
  expect(isTap()).toBe(true) // a finger may move a little during a tap

  listeners.touchstart(touch(300, 700))
  listeners.touchmove(touch(290, 650))
  expect(offsets).toEqual([{ x: -10, y: -50 }])
  expect(isTap()).toBe(false) // the click at the end of the drag
  expect(isTap()).toBe(true) // the next click
})
