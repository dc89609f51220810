/** China's time zone, independent of the machine's. The result's UTC fields contain Chinese time. China has no daylight saving time. */
const ZONE = 8 * 3600
export const inChina = (seconds: number) => new Date((seconds + ZONE) * 1000)

/** Such as 2026-06-17 09:38:00. */
export const timeText = (seconds: number) => inChina(seconds).toISOString().slice(0, 19).replace('T', ' ')
export const readTime = (text: string) => Date.parse(`${text.replace(' ', 'T')}+08:00`) / 1000

/** Such as 2026-06-17. */
export const dayText = (seconds: number) => timeText(seconds).slice(0, 10)

/** Seconds that the clocks of server and app are ahead, from the environment variable `AT`: a time such as 23:58, or a date and time. */
export function leadTo(at = process.env.AT) {
  const now = Date.now() / 1000
  return at ? Math.round(readTime(at.length > 5 ? at : `${dayText(now)} ${at}`) - now) : 0
}

export const onDay = (now: number, daysAgo: number, hour: number, minute: number) =>
  readTime(`${dayText(now)} 00:00`) - daysAgo * 86400 + hour * 3600 + minute * 60

/** The same day of a later month, or its last day. */
export function inMonths(seconds: number, months: number) {
  const end = inChina(seconds)
  const day = end.getUTCDate()
  end.setUTCMonth(end.getUTCMonth() + months)
  if (end.getUTCDate() !== day) end.setUTCDate(0)
  return end.getTime() / 1000 - ZONE
}
