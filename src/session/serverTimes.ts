// How servers write times. Without a time zone, they are China's.

/**
 * Whether a field contains a time of the server, by its name. People write `exchange_time` and `delivery_date`
 * themselves.
 */
export const isTimeName = (name: string) =>
  /(time|_at|\bdate|_date)$/.test(name) && name !== 'exchange_time' && name !== 'delivery_date'

/** Seconds or milliseconds since 1970, as a text. */
export const TIMESTAMP = /^\d{10}(\d{3})?$/

const DATE = String.raw`(?<year>\d{4})(?<separator>[-/.]?)(?<month>\d\d)\k<separator>(?<day>\d\d)`
const CLOCK = String.raw`(?<clock>\d\d:\d\d)(?<seconds>:\d\d)?(?:\.\d+)?`
/** People also write 2026-06-17 10:00-12:00, which has no zone. */
const ZONE = String.raw`(?<! \d\d:\d\d)(?<zoneHours>[+-]\d\d):?(?<zoneMinutes>\d\d)?`
/** Only the whole text: people also paste lines of logs. */
const DATE_AND_TIME = new RegExp(`^${DATE}(?:[ T]${CLOCK}(?:${ZONE})?)?$`)

const DAY = 86_400_000

/**
 * In milliseconds. Databases write "none" as 0000-00-00 or as the start of their calendar, which gives 0. Returns
 * nothing for texts that aren't a time.
 */
export function parseServerTime(text: string) {
  if (TIMESTAMP.test(text)) return Number(text.padEnd(13, '0'))
  if (/^(0|null)$/i.test(text)) return 0
  const match = DATE_AND_TIME.exec(text.replace(/Z$/, '+00:00'))
  if (!match) return undefined
  const { year, month, day, clock = '00:00', seconds = '', zoneHours = '+08', zoneMinutes = '00' } = match.groups!
  if (month === '00' || day === '00') return 0
  const time = Date.parse(`${year}-${month}-${day}T${clock}${seconds}${zoneHours}:${zoneMinutes}`)
  if (Number.isNaN(time)) return undefined
  return time < DAY ? 0 : time
}

/** 2026-06-17 09:38:00 in China's time. */
export const formatServerTime = (milliseconds: number) =>
  new Date(milliseconds + 8 * 3_600_000).toISOString().slice(0, 19).replace('T', ' ')

/**
 * Writes a time as 2026-06-17 09:38:00, or without the seconds if it came without them. Empty for "none". Dates without
 * a time, and all other texts, stay.
 */
export function normalizeTime(text: string) {
  const time = parseServerTime(text)
  if (time === 0) return ''
  const hasClock = text.length >= '2026-06-17 09:38'.length
  if (time === undefined || !hasClock) return text
  const hasSeconds = /:\d\d:/.test(text)
  return formatServerTime(time).slice(0, hasSeconds ? 19 : 16)
}
