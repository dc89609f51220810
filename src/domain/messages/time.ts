import { formatClock, readTime } from '@/ui/formatTime'

const weekdays = ['周日', '周一', '周二', '周三', '周四', '周五', '周六']
const twoDigits = (value: number) => String(value).padStart(2, '0')
const midnight = (date: Date) => new Date(date).setHours(0, 0, 0, 0)

/** In milliseconds; 0 for what names no moment. */
export const getSortTime = (time: unknown) => readTime(time)?.getTime() ?? 0

/** When the last message of a conversation came. Old ones keep their time of day too. */
export function formatTimeDisplay(date: Date) {
  const clock = formatClock(date)
  const now = new Date()
  const days = Math.round((midnight(now) - midnight(date)) / 86_400_000)
  if (days === 0) return clock
  if (days === 1) return `昨天 ${clock}`
  if (days >= 2 && days <= 7) return `${weekdays[date.getDay()]} ${clock}`
  const day = `${twoDigits(date.getMonth() + 1)}/${twoDigits(date.getDate())} ${clock}`
  return date.getFullYear() === now.getFullYear() ? day : `${date.getFullYear()}/${day}`
}

export function formatMessageTime(time: unknown) {
  const date = readTime(time)
  return date ? formatTimeDisplay(date) : ''
}
