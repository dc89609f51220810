import { formatClock, formatDate, formatDeadline, padTwoDigits, readTime } from '@/ui/formatTime'

const YEAR = 365.25 * 86_400_000
const DATE = /^(?:(\d{4})[-/.])?(\d{1,2})[-/.](\d{1,2})(?:[\sT]+(\d{1,2}):(\d{1,2})(?::(\d{1,2}))?)?$/

/**
 * Converts a time to milliseconds; 0 for none. Accepts seconds, milliseconds and dates of many forms, in China's time.
 * A date without a year gets the year that is nearest to `near`: 01-02 on a card from December is in the next year.
 * With `endOfDay`, a date without a time means the end of that day, as on older cards.
 */
export function readMoment(value: unknown, { endOfDay = false, near = Date.now() } = {}) {
  const text = String(value ?? '').trim()
  // Numbers, and full dates with a time, which may name a time zone.
  const exactTime = /^(\d+|\d{4}-\d\d-\d\d.+)$/.test(text) && readTime(text)
  if (exactTime) return exactTime.getTime()
  const [, year, month, day, hour, minute, second = '0'] = DATE.exec(text) ?? []
  if (!day) return 0
  const padAll = (...parts: unknown[]) => parts.map(part => padTwoDigits(Number(part)))
  const defaultClock = endOfDay ? '23:59:59.999' : '00:00'
  const clock = hour ? padAll(hour, minute, second).join(':') : defaultClock
  const getTimeInYear = (year: number) =>
    readTime(`${[year, ...padAll(month, day)].join('-')} ${clock}`)?.getTime() ?? 0
  if (year) return getTimeInYear(Number(year))
  const nearYear = new Date(near).getFullYear()
  // 1 for a date in January seen from December, -1 for the reverse.
  const yearsToAdd = Math.round((near - getTimeInYear(nearYear)) / YEAR)
  return getTimeInYear(nearYear + yearsToAdd)
}

/** 06-30 18:00, or 北京时间 06-30 18:00 on a phone outside of China. Text that isn't a time stays unchanged. */
export function formatMoment(value: unknown, options?: { endOfDay?: boolean }) {
  const moment = readMoment(value, options)
  return moment ? formatDeadline(moment) : String(value || '').trim()
}

/** 今天 09:31, or 06-17 09:31. */
export const formatEditTime = (moment: number, now: number) =>
  formatDate(moment) === formatDate(now) ? `今天 ${formatClock(moment)}` : formatMoment(moment)
