import { formatTime, readTime } from '@/ui/formatTime'

/** In milliseconds; 0 for what names no moment. */
export const getSortTime = (time: unknown) => readTime(time)?.getTime() ?? 0

/** When something last happened in a conversation, or in what stands among the conversations. */
export function formatMessageTime(time: unknown) {
  const date = readTime(time)
  return date ? formatTime(date) : ''
}
