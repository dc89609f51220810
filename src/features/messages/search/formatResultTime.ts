import { formatRecent, readTime } from '@/ui/formatTime'

/** Time of a search result: 09:38, 昨天, or the day: 3-5. */
export function formatResultTime(value: unknown, now?: Date) {
  const text = String(value ?? '')
  const time = readTime(text)
  if (!time) return text.length >= 10 ? text.slice(5, 10) : text // the month and day, if it begins like 2026-03-05
  // Up to 1 day ago, `formatRecent` returns 09:38 or 昨天 18:42.
  return formatRecent(time, 1, now)?.split(' ')[0] ?? `${time.getMonth() + 1}-${time.getDate()}`
}
