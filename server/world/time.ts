/** China has no daylight saving time. */
const CHINA_OFFSET_SECONDS = 8 * 3600

/** Returns a date whose UTC fields contain Chinese time, independent of the machine's time zone. */
export const toChinaTime = (seconds: number) => new Date((seconds + CHINA_OFFSET_SECONDS) * 1000)

/** Such as 2026-06-17 09:38:00. */
export const formatTime = (seconds: number) => toChinaTime(seconds).toISOString().slice(0, 19).replace('T', ' ')
export const parseTime = (text: string) => Date.parse(`${text.replace(' ', 'T')}+08:00`) / 1000

/** Such as 2026-06-17. */
export const formatDay = (seconds: number) => formatTime(seconds).slice(0, 10)

/**
 * Seconds that the clocks of server and app are ahead. The environment variable `AT` sets them: to a time such as
 * 23:58, or to a date and time.
 */
export function getClockOffset(time = process.env.AT) {
  const now = Date.now() / 1000
  return time ? Math.round(parseTime(time.length > 5 ? time : `${formatDay(now)} ${time}`) - now) : 0
}

/** The beginning of today in China, or of an earlier day. */
export const getMidnight = (now: number, daysAgo = 0) => parseTime(`${formatDay(now)} 00:00`) - daysAgo * 86400

export const getTimeDaysAgo = (now: number, daysAgo: number, hour: number, minute: number) =>
  getMidnight(now, daysAgo) + hour * 3600 + minute * 60

/** The same day of a later month, or its last day. */
export function addMonths(seconds: number, months: number) {
  const date = toChinaTime(seconds)
  const day = date.getUTCDate()
  date.setUTCMonth(date.getUTCMonth() + months)
  if (date.getUTCDate() !== day) date.setUTCDate(0)
  return date.getTime() / 1000 - CHINA_OFFSET_SECONDS
}
