import { isCopy } from '@/domain/messages/message'
import type { Entry, Message } from '@/domain/messages/message'

/**
 * Frames carry no id of the sender's own, so nothing says for certain which copy a message belongs to. But it must be
 * one's own, say the same, and be newer than all that was known when the copy was written: the server numbers its
 * messages in order. Of several copies the last one for which that holds counts, and of those written in one go the
 * first. So every message finds a copy if there is one, also when older messages arrive after newer ones.
 *
 * There is no limit of time. On a bad line an echo comes late, sometimes only with the history, when its copy is
 * already marked as not delivered.
 */
export function findCopy(entries: readonly Entry[], message: Message) {
  let found = -1
  let after = -1
  if (!message.own) return found
  for (const [place, entry] of entries.entries()) {
    if (!isCopy(entry) || entry.type !== message.type || entry.content !== message.content) continue
    if (entry.after < message.id && entry.after > after) {
      found = place
      after = entry.after
    }
  }
  return found
}
