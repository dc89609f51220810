import { formatAgo, formatClock, formatDate, readTime } from '@/ui/formatTime'
import { getNow } from '@/ui/now'

/** Formats a time of the server. Returns other texts unchanged, such as 今天 09:12. */
export function formatIfTime(value: string, format: (time: Date) => string) {
  const time = readTime(value)
  return time ? format(time) : value
}

const DAY = 86_400_000

/** For lists: 12分钟前, 昨天, 3天前, 06-17. */
export const formatPublished = (value: string, now = getNow()) =>
  formatIfTime(value, time => {
    const days = Math.floor((now - time.getTime()) / DAY)
    if (days === 1) return '昨天' // 24 to 48 hours ago, whatever the date
    return days < 7 ? formatAgo(time, now) : formatDate(time).slice(5) // without the year
  })

/** For comments: 12分钟前, 2026-06-17 22:18. */
export const formatAgoOrDate = (value: string, now = getNow()) =>
  formatIfTime(value, time =>
    now - time.getTime() < DAY ? formatAgo(time, now) : `${formatDate(time)} ${formatClock(time)}`,
  )
