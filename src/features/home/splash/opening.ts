import type { OpeningAdvertisement } from '@/api/config'
import { isRecord } from '@/domain/fields'
import { storage } from '@/platform/storage'

/** The advertisement at app start. It is stored for the next start, so that it shows at once. */

const LAST = 'cachedOpenAdv'
const LAST_TIME = 'cachedOpenAdvTime'
/** Storage key. Until this time, no advertisement is shown. */
const PAUSED_UNTIL_KEY = 'guideDate'

const DAY = 86_400_000
const HOUR = 3_600_000

/** Whether the operators have switched it on, and the last one was shown long enough ago. */
export function isDue({ config = {}, list }: OpeningAdvertisement, now = Date.now()) {
  const isPaused = new Date(storage.getText(PAUSED_UNTIL_KEY)).getTime() >= now && config.open_screen_space !== 0
  return !isPaused && Boolean(config.open_screen_switch && list?.length)
}

/** Called when the advertisement is shown. */
export function beginPause({ config }: OpeningAdvertisement, now = Date.now()) {
  const hours = Math.trunc(config?.open_screen_space ?? 0)
  storage.set(PAUSED_UNTIL_KEY, new Date(now + hours * HOUR).toISOString())
}

export function keepOpening(reply: { data: OpeningAdvertisement }) {
  storage.set(LAST, reply)
  storage.set(LAST_TIME, Date.now())
}

export function forgetOpening() {
  storage.remove(LAST)
  storage.remove(LAST_TIME)
}

/** The stored advertisement, if it may be shown now. */
export function getWaitingOpening(now = Date.now()): OpeningAdvertisement | undefined {
  const data = storage.getRecord(LAST)?.data
  const age = now - Number(storage.get(LAST_TIME))
  return age >= 0 && age < DAY && isRecord(data) && isDue(data, now) ? data : undefined
}

const MAX_SECONDS = 10

/** Seconds. Three by default. */
export const secondsOf = ({ config }: OpeningAdvertisement) =>
  Math.max(1, Math.min(MAX_SECONDS, config?.open_screen_time || 3))
