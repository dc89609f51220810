import { formatTime, readTime } from '@/ui/formatTime'

/** Milliseconds; 0 for an invalid time. */
export const getSortTime = (time: unknown) => readTime(time)?.getTime() ?? 0

/** Time of the last activity in a conversation. */
export function formatMessageTime(time: unknown) {
  const date = readTime(time)
  return date ? formatTime(date) : ''
}
