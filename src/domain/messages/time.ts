import { formatTime, readTime } from '@/ui/formatTime'

/** Milliseconds; 0 for an invalid time. */
export const getSortTime = (time: unknown) => readTime(time)?.getTime() ?? 0

/** The time of a message or notice, as shown in the list of conversations. Empty for an invalid time. */
export function formatMessageTime(time: unknown) {
  const date = readTime(time)
  return date ? formatTime(date) : ''
}
