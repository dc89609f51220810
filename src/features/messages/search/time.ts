import { formatRecent, readTime } from '@/ui/formatTime'

/** For what a search has found: 09:38, 昨天, then the day: 3-5. */
export function formatFoundTime(value: unknown, now = new Date()) {
  const text = String(value ?? '')
  const time = readTime(text)
  if (!time) return text.length >= 10 ? text.slice(5, 10) : text
  return formatRecent(time, now, 1)?.split(' ')[0] ?? `${time.getMonth() + 1}-${time.getDate()}`
}
