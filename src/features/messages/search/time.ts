import { formatClock, readTime } from '@/ui/formatTime'

const dayOf = (time: Date) => new Date(time).setHours(0, 0, 0, 0)

/** For what a search has found: 09:38, 昨天, then the day: 3-5. */
export function formatFoundTime(value: unknown, now = new Date()) {
  const text = String(value ?? '')
  const time = readTime(text)
  if (!time) return text.length >= 10 ? text.slice(5, 10) : text
  const days = Math.round((dayOf(now) - dayOf(time)) / 86_400_000)
  if (days === 0) return formatClock(time)
  return days === 1 ? '昨天' : `${time.getMonth() + 1}-${time.getDate()}`
}
