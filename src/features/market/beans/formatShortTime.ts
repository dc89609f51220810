import { formatDeadline, readTime } from '@/ui/formatTime'

/**
 * In China's time, as deadlines are: 06-18 09:40. A text that isn't a time is cut as if it were 2026-06-18 09:40:00.
 */
export function formatShortTime(value: string) {
  const time = readTime(value)
  return time ? formatDeadline(time) : value.slice(5, 16) || '--'
}
