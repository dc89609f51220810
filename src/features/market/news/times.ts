import { formatAgo, formatClock, formatDate } from '@/ui/formatTime'
import { getNow } from '@/ui/now'

/** Only a moment in ISO 8601 or in ms is put into other words: a text such as 今天 09:12 says it already. */
export function describe(value: unknown, inWords: (time: Date) => string) {
  if (!value || (typeof value === 'string' && !value.includes('T'))) return String(value || '')
  const time = new Date(value as string | number)
  return Number.isNaN(time.getTime()) ? String(value) : inWords(time)
}

const DAY = 86_400_000

/** In lists: 12分钟前, 昨天, 06-17. */
export const formatPublished = (value: unknown, now = getNow()) => describe(value, (time) => {
  const days = Math.floor((now - time.getTime()) / DAY)
  if (days === 1) return '昨天'
  return days < 7 ? formatAgo(time, now) : formatDate(time).slice(5)
})

/** Where people talk: 12分钟前, 2026-06-17 22:18. */
export const formatSaid = (value: unknown, now = getNow()) => describe(value, time =>
  now - time.getTime() < DAY ? formatAgo(time, now) : `${formatDate(time)} ${formatClock(time)}`)
