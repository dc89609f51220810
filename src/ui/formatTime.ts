import { getNow } from './now'

type Time = Date | number

const weekdays = ['周日', '周一', '周二', '周三', '周四', '周五', '周六']
const midnight = (time: Time) => new Date(time).setHours(0, 0, 0, 0)

/** Writes 9 as 09. */
export const padTwoDigits = (part: number) => String(part).padStart(2, '0')

/**
 * Reads a time from the server: seconds, milliseconds, digits as text, or a date like "2026-06-17 09:38:00" in China's
 * time. A date without a time is the same day in every time zone. Returns nothing for other values.
 */
export function readTime(value: unknown): Date | undefined {
  const text = String(value ?? '').trim()
  if (/^\d+$/.test(text)) {
    const number = Number(text)
    const isInSeconds = number < 1e10
    return number ? new Date(isInSeconds ? number * 1000 : number) : undefined
  }
  const [, day, clock = ''] = /^(\d{4}-\d\d-\d\d)(?:[ T](.+))?$/.exec(text) ?? []
  const zone = clock && !/Z|[+-]/i.test(clock) ? '+08:00' : ''
  const time = new Date(`${day}T${clock || '00:00'}${zone}`) // invalid if the text has no `day`
  return Number.isNaN(time.getTime()) ? undefined : time
}

/** 09:38 */
export function formatClock(time: Time) {
  const moment = new Date(time)
  return `${padTwoDigits(moment.getHours())}:${padTwoDigits(moment.getMinutes())}`
}

/** 09:38:05 */
export const formatClockWithSeconds = (time: Time) =>
  `${formatClock(time)}:${padTwoDigits(new Date(time).getSeconds())}`

/** The hours, minutes and seconds left: 02:18:45 */
export const formatTimeLeft = ({ hours, minutes, seconds }: { hours: number; minutes: number; seconds: number }) =>
  [hours, minutes, seconds].map(padTwoDigits).join(':')

/** 2026-06-17 */
export function formatDate(time: Time) {
  const day = new Date(time)
  return `${day.getFullYear()}-${padTwoDigits(day.getMonth() + 1)}-${padTwoDigits(day.getDate())}`
}

/** 06-17 09:38 */
export const formatDateAndTime = (time: Time) => `${formatDate(time).slice(5)} ${formatClock(time)}`

const CHINA_OFFSET = 8 * 3_600_000

/**
 * A note before server times, for phones in another time zone: without it, users would take 09:38 for their own time.
 */
export const getTimeZoneNote = (time: Time = getNow()) =>
  new Date(time).getTimezoneOffset() * 60_000 === -CHINA_OFFSET ? '' : '北京时间 '

/** For money and deadlines, in China's time wherever the phone is: 2026-06-17 09:38:00 */
export const formatInChina = (time: Time) =>
  new Date(Number(time) + CHINA_OFFSET).toISOString().slice(0, 19).replace('T', ' ')

/**
 * The start of today, to calculate other days from. The server's days are China's, so a phone in another time zone gets
 * China's date, at midnight of its own time.
 */
export const getTodayInChina = (now: Time = getNow()) => readTime(formatInChina(now).slice(0, 10))!

/** A deadline, or the time of a payment: 06-17 09:38 */
export const formatDeadline = (time: Time) => getTimeZoneNote(time) + formatInChina(time).slice(5, 16)

/** 09:38, 昨天 18:42, 周二 11:30. Returns nothing for times more than `maxDays` ago, and for times after today. */
export function formatRecent(time: Time, maxDays: number, now: Time = getNow()) {
  const days = Math.round((midnight(now) - midnight(time)) / 86_400_000)
  if (days < 0 || days > maxDays) return undefined
  const day = ['', '昨天 '][days] ?? `${weekdays[new Date(time).getDay()]} `
  return day + formatClock(time)
}

/** 06-17, with the year if it isn't the current one. */
export const formatDay = (time: Time, now: Time = getNow()) =>
  formatDate(time).slice(new Date(time).getFullYear() === new Date(now).getFullYear() ? 5 : 0)

/** For rows: the time within the last week, then the date. */
export const formatTime = (time: Time, now: Time = getNow()) => formatRecent(time, 6, now) ?? formatDay(time, now)

/** For posts: 刚刚, 3分钟前, 5小时前, 2天前, and the date after a week. */
export function formatAgo(time: Time, now: Time = getNow()) {
  const minutes = Math.floor((Number(now) - Number(time)) / 60_000)
  if (minutes < 1) return '刚刚'
  if (minutes < 60) return `${minutes}分钟前`
  if (minutes < 1440) return `${Math.floor(minutes / 60)}小时前`
  if (minutes < 7 * 1440) return `${Math.floor(minutes / 1440)}天前`
  return formatDate(time)
}
