import type { TimelineEntry } from '@/domain/messages/message'
import { formatClock, formatDate, formatRecent } from '@/ui/formatTime'
import { getNow } from '@/ui/now'

/** After a longer pause, the next message has its time above it. */
const GAP_SECONDS = 300

export function startsTimeGroup(entry: TimelineEntry, previous?: TimelineEntry) {
  if (!previous) return true
  return entry.time > 0 && previous.time > 0 && entry.time - previous.time > GAP_SECONDS
}

/** Such as 09:05, 昨天 23:59, 03月03日 08:00 or 2024年03月03日 08:00. Empty for an unknown time. */
export function formatGroupTime(seconds: number) {
  if (!(seconds > 0)) return ''
  const time = new Date(seconds * 1000)
  const [year, month, day] = formatDate(time).split('-')
  const isThisYear = year === String(new Date(getNow()).getFullYear())
  // Up to 1 day ago: earlier messages have a date.
  return formatRecent(time, 1) ?? `${isThisYear ? '' : `${year}年`}${month}月${day}日 ${formatClock(time)}`
}
