import { PICTURE, VIDEO } from '@/domain/messages/content'
import { isAlteredText } from '@/domain/messages/isAlteredText'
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
 * If no copy has this content, the server may have altered it. Position and time alone prove nothing: the user may
 * write on two phones, and in a shop's chats colleagues write on the same side. A copy without its echo may really be
 * lost. `removeReplacedCopy` finds out.
 *
 * There is no time limit. On a bad connection, an echo may arrive only with the history, after its copy was marked as
 * undelivered.
 */
export function findCopyIndex(entries: readonly TimelineEntry[], message: Message) {
  if (!message.isOwn) return -1
  const index = findLatestMatch(entries, message, (sent, echoed) => sent === echoed)
  if (index >= 0) return index
  const isFile = message.type === PICTURE || message.type === VIDEO
  return findLatestMatch(entries, message, isFile ? isSameFile : isAlteredText)
}

function findLatestMatch(
  entries: readonly TimelineEntry[],
  { id, type, content }: Message,
  isSame: (sent: string, echoed: string) => boolean,
) {
  let copyIndex = -1
  let highestAfter = -1
  for (const [index, entry] of entries.entries()) {
    if (!isLocalCopy(entry) || entry.type !== type || entry.after >= id) continue
    if (entry.after <= highestAfter || !isSame(entry.content, content)) continue
    copyIndex = index
    highestAfter = entry.after
  }
  return copyIndex
}

/**
 * Some servers store the path of an uploaded file, and send it with a host. During the upload, a copy has no content
 * yet.
 */
const isSameFile = (sent: string, echoed: string) => sent !== '' && getFileName(sent) === getFileName(echoed)

const getFileName = (url: string) => url.replace(/[?#].*/s, '').replace(/.*\//s, '')
