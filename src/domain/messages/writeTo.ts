import { leaveFirstMessage } from './firstMessage'
import { openChat } from './openChat'

/** Opens the private chat with somebody, and says the first words there. */
export function writeTo(uuid: string | number, words = '') {
  if (words) leaveFirstMessage(uuid, words)
  return openChat({ kind: 'private', uuid })
}
