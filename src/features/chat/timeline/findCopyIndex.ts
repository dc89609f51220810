import { isLocalCopy } from '@/domain/messages/message'
import type { TimelineEntry, Message } from '@/domain/messages/message'

/**
 * The server confirms a sent message by sending it back: its echo. Finds the local copy that belongs to an echo, and
 * returns its index, or -1 for other messages.
 *
 * Frames contain no client id, so type and content are compared. The echo must also be newer than all messages that
 * were known when the copy was written (`after`). Of several matches, the copy with the highest `after` is taken; of
 * copies that were written in a row, the first one. So each echo finds its copy, in whatever order they arrive.
 *
 * There is no time limit. On a bad connection, an echo may arrive only with the history, after its copy was marked as
 * undelivered.
 */
export function findCopyIndex(entries: readonly TimelineEntry[], message: Message) {
  let copyIndex = -1
  let highestAfter = -1
  if (!message.isOwn) return copyIndex
  for (const [index, entry] of entries.entries()) {
    if (!isLocalCopy(entry) || entry.type !== message.type || entry.content !== message.content) continue
    if (entry.after < message.id && entry.after > highestAfter) {
      copyIndex = index
      highestAfter = entry.after
    }
  }
  return copyIndex
}
