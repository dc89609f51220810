/** China's clock, wherever this runs, as the UTC parts of a date. There is no summer time. */
const ZONE = 8 * 3600
export const inChina = (seconds: number) => new Date((seconds + ZONE) * 1000)

/** The form in which many records carry a time: 2026-06-17 09:38:00 */
export const timeText = (seconds: number) => inChina(seconds).toISOString().slice(0, 19).replace('T', ' ')
export const readTime = (text: string) => Date.parse(`${text.replace(' ', 'T')}+08:00`) / 1000

/** Of it the day: 2026-06-17 */
export const dayText = (seconds: number) => timeText(seconds).slice(0, 10)

/** `AT='23:58' npm test`, or a day with it: how far the clock of server and phones is ahead. */
export function leadTo(at = process.env.AT) {
  const now = Date.now() / 1000
  return at ? Math.round(readTime(at.length > 5 ? at : `${dayText(now)} ${at}`) - now) : 0
}

export const onDay = (now: number, daysAgo: number, hour: number, minute: number) =>
  readTime(`${dayText(now)} 00:00`) - daysAgo * 86400 + hour * 3600 + minute * 60

/** On the same day of a later month, or on its last one. */
export function inMonths(seconds: number, months: number) {
  const end = inChina(seconds)
  const day = end.getUTCDate()
  end.setUTCMonth(end.getUTCMonth() + months)
  if (end.getUTCDate() !== day) end.setUTCDate(0)
  return end.getTime() / 1000 - ZONE
}
