import type { OpeningAdvertisement } from '@/api/config'
import { isRecord } from '@/domain/fields'
import { storage } from '@/platform/storage'

// The advertisement at app start. It is stored for the next start, so that it shows at once.

const ADVERTISEMENT_KEY = 'cachedOpenAdv'
const STORED_AT_KEY = 'cachedOpenAdvTime'
/** Storage key. Until this time, no advertisement is shown. */
const PAUSED_UNTIL_KEY = 'guideDate'

const DAY = 86_400_000
const HOUR = 3_600_000

/** Whether the operators have switched it on, and the last one was shown long enough ago. */
export function canShowAdvertisement({ config = {}, list }: OpeningAdvertisement, now = Date.now()) {
  // 0 hours: no pause.
  const isPaused = new Date(storage.getText(PAUSED_UNTIL_KEY)).getTime() >= now && config.open_screen_space !== 0
  return !isPaused && Boolean(config.open_screen_switch && list?.length)
}

/**
 * Call this when an advertisement is shown. No other one is shown for the number of hours that the operators have set.
 */
export function pauseAdvertisements({ config }: OpeningAdvertisement, now = Date.now()) {
  const hours = Math.trunc(config?.open_screen_space ?? 0)
  storage.set(PAUSED_UNTIL_KEY, new Date(now + hours * HOUR).toISOString())
}

export function storeAdvertisement(reply: { data: OpeningAdvertisement }) {
  storage.set(ADVERTISEMENT_KEY, reply)
  storage.set(STORED_AT_KEY, Date.now())
}

export function removeStoredAdvertisement() {
  storage.remove(ADVERTISEMENT_KEY)
  storage.remove(STORED_AT_KEY)
}

/** The stored advertisement, if it isn't older than a day and may be shown now. */
export function getStoredAdvertisement(now = Date.now()): OpeningAdvertisement | undefined {
  const data = storage.getRecord(ADVERTISEMENT_KEY)?.data
  const age = now - Number(storage.get(STORED_AT_KEY))
  return age >= 0 && age < DAY && isRecord(data) && canShowAdvertisement(data, now) ? data : undefined
}

const MAX_SECONDS = 10

/** How long the advertisement is shown: three seconds by default. */
export const getAdvertisementSeconds = ({ config }: OpeningAdvertisement) =>
  Math.max(1, Math.min(MAX_SECONDS, config?.open_screen_time || 3))
