import { isCopy } from '@/domain/messages/message'
import type { Entry, Message } from '@/domain/messages/message'

/**
 * Finds the local copy that a message from the server is the echo of. Frames carry no client id, so it is matched: by
 * the same user, with the same content, and with a higher id than the newest one known when the copy was written. Of
 * several matches the most recently written copy wins, and of those written in a row the first. So each message finds
 * its copy even if older messages arrive later.
 *
 * There is no time limit. On a bad connection, an echo may come only with the history, when its copy is already marked
 * as undelivered.
 */
export function findCopy(entries: readonly Entry[], message: Message) {
  let found = -1
  let after = -1
  if (!message.own) return found
  for (const [index, entry] of entries.entries()) {
    if (!isCopy(entry) || entry.type !== message.type || entry.content !== message.content) continue
    if (entry.after < message.id && entry.after > after) {
      found = index
      after = entry.after
    }
  }
  return found
}
