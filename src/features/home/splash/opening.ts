import type { OpeningAdvertisement } from '@/api/config'
import { isRecord } from '@/domain/fields'
import { storage } from '@/platform/storage'

/** What the app opens with. The phone keeps the last one, so that it can be there at once. */

const LAST = 'cachedOpenAdv'
const LAST_TIME = 'cachedOpenAdvTime'
/** Until then there is none. */
const PAUSE = 'guideDate'

const DAY = 86_400_000
const HOUR = 3_600_000

/** Whether the operators want one now, and the last one is long enough ago. */
export function isDue({ config = {}, list }: OpeningAdvertisement, now = Date.now()) {
  const isPaused = new Date(storage.getText(PAUSE)).getTime() >= now && config.open_screen_space !== 0
  return !isPaused && Boolean(config.open_screen_switch && list?.length)
}

/** To be called when it comes into sight. */
export function beginPause({ config }: OpeningAdvertisement, now = Date.now()) {
  const hours = Math.trunc(config?.open_screen_space ?? 0)
  storage.set(PAUSE, new Date(now + hours * HOUR).toISOString())
}

export function keepOpening(reply: { data: OpeningAdvertisement }) {
  storage.set(LAST, reply)
  storage.set(LAST_TIME, Date.now())
}

export function forgetOpening() {
  storage.remove(LAST)
  storage.remove(LAST_TIME)
}

/** The one that can be shown without asking the server. */
export function getWaitingOpening(now = Date.now()): OpeningAdvertisement | undefined {
  const data = storage.getRecord(LAST)?.data
  const age = now - Number(storage.get(LAST_TIME))
  return age >= 0 && age < DAY && isRecord(data) && isDue(data, now) ? data : undefined
}

const MOST_SECONDS = 10

/** How long it stays: three seconds, if the operators don't say. */
export const secondsOf = ({ config }: OpeningAdvertisement) =>
  Math.max(1, Math.min(MOST_SECONDS, config?.open_screen_time || 3))
