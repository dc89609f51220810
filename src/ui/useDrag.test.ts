import { expect, test } from 'vitest'
import { useDrag } from './useDrag'

const touch = (clientX: number, clientY: number) => {
  const own = { clientX, clientY }
  return { touches: [{ clientX: 0, clientY: 0 }, own], targetTouches: [own] } as unknown as TouchEvent
}

test('the button follows its own finger while another one rests on the page, and the end of a drag is no tap', () => {
  const ways: { x: number, y: number }[] = []
  const { heard, isTap } = useDrag(() => way => ways.push(way))
  heard.touchstart(touch(300, 700))
  heard.touchmove(touch(303, 702))
  expect(isTap()).toBe(true)

  heard.touchstart(touch(300, 700))
  heard.touchmove(touch(290, 650))
  expect(ways).toEqual([{ x: -10, y: -50 }])
  expect(isTap()).toBe(false)
  expect(isTap()).toBe(true)
})
