import { formatClock, formatDay, formatRecent, readTime } from '@/ui/formatTime'

/** In milliseconds; 0 for what names no moment. */
export const getSortTime = (time: unknown) => readTime(time)?.getTime() ?? 0

/** When the last message of a conversation came. Old ones keep their time of day too. */
export function formatTimeDisplay(date: Date) {
  const now = Date.now()
  return formatRecent(date, now, 7) ?? `${formatDay(date, now).replaceAll('-', '/')} ${formatClock(date)}`
}

export function formatMessageTime(time: unknown) {
  const date = readTime(time)
  return date ? formatTimeDisplay(date) : ''
}
