/** The form in which many records carry a time: 2026-06-17 09:38:00, as it is in China wherever this runs. */
export const timeText = (seconds: number) => new Date(seconds * 1000).toLocaleString('sv-SE', { timeZone: 'Asia/Shanghai' })

/** Of it the day: 2026-06-17 */
export const dayText = (seconds: number) => timeText(seconds).slice(0, 10)

export function onDay(now: number, daysAgo: number, hour: number, minute: number) {
  const day = new Date(now * 1000)
  return new Date(day.getFullYear(), day.getMonth(), day.getDate() - daysAgo, hour, minute).getTime() / 1000
}
