import { formatDeadline, readTime } from '@/ui/formatTime'

/** 06-18 09:40. From a text that isn't a time, takes the characters in the same position. */
export function formatShortTime(value: string) {
  const time = readTime(value)
  return time ? formatDeadline(time) : value.slice(5, 16) || '--'
}
