import { beforeEach, expect, test } from 'vitest'
import type { OpeningAdvertisement } from '@/api/config'
import { storage } from '@/platform/storage'
import { beginPause, getWaitingOpening, isDue, keepOpening, secondsOf } from './opening'

const HOUR = 3_600_000
const withConfig = (config: OpeningAdvertisement['config'], list = [{ pic: 'a.png' }]): OpeningAdvertisement => ({ config, list })
const usual = withConfig({ open_screen_switch: 1, open_screen_space: 2, open_screen_time: 3 })

beforeEach(() => { for (const key of ['cachedOpenAdv', 'cachedOpenAdvTime', 'guideDate']) storage.remove(key) })

test.each([[1, true], [0, false], [undefined, false]])('the switch %j means %s', (open_screen_switch, due) =>
  expect(isDue(withConfig({ open_screen_switch }))).toBe(due))

test('nothing is due without a picture', () => expect(isDue(withConfig({ open_screen_switch: 1 }, []))).toBe(false))

test('so many hours lie between two times, unless there shall be none', () => {
  beginPause(withConfig({ open_screen_space: 2.9 }), 0)
  expect(isDue(usual, 2 * HOUR)).toBe(false)
  expect(isDue(usual, 2 * HOUR + 1)).toBe(true)
  expect(isDue(withConfig({ open_screen_switch: 1, open_screen_space: 0 }), HOUR)).toBe(true)
  expect(isDue(withConfig({ open_screen_switch: 1 }), HOUR)).toBe(false)
})

test('the last one waits for a day', () => {
  expect(getWaitingOpening()).toBeUndefined()
  keepOpening({ data: usual })
  expect(getWaitingOpening()).toEqual(usual)
  expect(getWaitingOpening(Date.now() + 24 * HOUR)).toBeUndefined()
  storage.set('cachedOpenAdv', 'broken')
  expect(getWaitingOpening()).toBeUndefined()
})

test.each([[15, 10], [0, 3], [undefined, 3], [0.5, 1], [4, 4]])('%j stays %i seconds', (open_screen_time, seconds) =>
  expect(secondsOf(withConfig({ open_screen_time }))).toBe(seconds))
