import { beforeEach, expect, test } from 'vitest'
import type { OpeningAdvertisement } from '@/api/config'
import { storage } from '@/platform/storage'
import {
  pauseAdvertisements,
  getStoredAdvertisement,
  canShowAdvertisement,
  storeAdvertisement,
  getAdvertisementSeconds,
} from './storedAdvertisement'

const HOUR = 3_600_000
const withConfig = (config: OpeningAdvertisement['config'], list = [{ pic: 'a.png' }]): OpeningAdvertisement => ({
  config,
  list,
})
const usual = withConfig({ open_screen_switch: 1, open_screen_space: 2, open_screen_time: 3 })

beforeEach(() => {
  for (const key of ['cachedOpenAdv', 'cachedOpenAdvTime', 'guideDate']) storage.remove(key)
})

test.each([
  [1, true],
  [0, false],
  [undefined, false],
])("with the operators' switch %j, shows an advertisement: %s", (open_screen_switch, isShown) =>
  expect(canShowAdvertisement(withConfig({ open_screen_switch }))).toBe(isShown),
)

test('shows no advertisement without a picture', () =>
  expect(canShowAdvertisement(withConfig({ open_screen_switch: 1 }, []))).toBe(false))

// The wait is set when an advertisement is shown. Later configurations can only end it, with 0.
test('waits the configured number of hours before the next advertisement, unless it is 0', () => {
  pauseAdvertisements(withConfig({ open_screen_space: 2.9 }), 0) // only whole hours count
  expect(canShowAdvertisement(usual, 2 * HOUR)).toBe(false)
  expect(canShowAdvertisement(usual, 2 * HOUR + 1)).toBe(true)
  expect(canShowAdvertisement(withConfig({ open_screen_switch: 1, open_screen_space: 0 }), HOUR)).toBe(true)
  expect(canShowAdvertisement(withConfig({ open_screen_switch: 1 }), HOUR)).toBe(false) // a missing number isn't 0
})

test('returns the stored advertisement for a day, and ignores broken data', () => {
  expect(getStoredAdvertisement()).toBeUndefined()
  storeAdvertisement({ data: usual })
  expect(getStoredAdvertisement()).toEqual(usual)
  expect(getStoredAdvertisement(Date.now() + 24 * HOUR)).toBeUndefined()
  storage.set('cachedOpenAdv', 'broken')
  expect(getStoredAdvertisement()).toBeUndefined()
})

test.each([
  [15, 10],
  [0, 3],
  [undefined, 3],
  [0.5, 1],
  [4, 4],
])(
  'with the configured time %j, shows it for %i seconds: 3 by default, and from 1 to 10',
  (open_screen_time, seconds) => expect(getAdvertisementSeconds(withConfig({ open_screen_time }))).toBe(seconds),
)
