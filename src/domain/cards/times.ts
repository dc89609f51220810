import { formatClock, formatDate, formatDeadline, padTwoDigits, readTime } from '@/ui/formatTime'

const YEAR = 365.25 * 86_400_000

/** 2026-06-30, 2026/6/30 or 6.30, with or without a time. */
const datePattern =
  /^((?<year>\d{4})[-/.])?(?<month>\d{1,2})[-/.](?<day>\d{1,2})([\sT]+(?<clock>\d{1,2}(:\d{1,2}){1,2}))?$/

const joinPadded = (separator: string, parts: unknown[]) =>
  parts.map(part => padTwoDigits(Number(part))).join(separator)

/**
 * Converts a time to milliseconds; 0 for none. Accepts seconds, milliseconds and dates of many forms, in China's time.
 * A date without a year gets the year that is nearest to `near`: 01-02 on a card from December is in the next year.
 * With `endOfDay`, a date without a time means the end of that day, as on older cards.
 */
export function readMoment(value: unknown, { endOfDay = false, near = Date.now() } = {}) {
  const text = String(value ?? '').trim()
  // A number, or a full date with a time, which may name a time zone.
  const isExact = /^(\d+|\d{4}-\d\d-\d\d.+)$/.test(text)
  const exactTime = isExact && readTime(text)
  if (exactTime) return exactTime.getTime()

  const parts = datePattern.exec(text)?.groups
  if (!parts) return 0
  const { year, month, day, clock } = parts
  const defaultClock = endOfDay ? '23:59:59.999' : '00:00'
  const time = clock ? joinPadded(':', clock.split(':')) : defaultClock
  const getTimeInYear = (year: unknown) => readTime(`${joinPadded('-', [year, month, day])} ${time}`)?.getTime() ?? 0
  if (year) return getTimeInYear(year)

  const nearYear = new Date(near).getFullYear()
  // 1 for a date in January seen from December, -1 for the reverse.
  const yearsToAdd = Math.round((near - getTimeInYear(nearYear)) / YEAR)
  return getTimeInYear(nearYear + yearsToAdd)
}

/** 06-30 18:00, or 北京时间 06-30 18:00 on a phone outside of China. Text that isn't a time stays unchanged. */
export function formatMoment(value: unknown) {
  const moment = readMoment(value)
  return moment ? formatDeadline(moment) : String(value || '').trim()
}

/** 今天 09:31, or 06-17 09:31. */
export const formatEditTime = (moment: number, now: number) =>
  formatDate(moment) === formatDate(now) ? `今天 ${formatClock(moment)}` : formatMoment(moment)
