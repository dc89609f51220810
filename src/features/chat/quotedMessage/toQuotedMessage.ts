import type { SupplyCardType } from '@/api/supply'
import { readCard } from '@/domain/cards/card'
import type { Message } from '@/domain/messages/message'
import { readQuotedMessage } from '@/domain/messages/quotedMessage'
import type { QuotedMessage } from '@/domain/messages/quotedMessage'

/**
 * Turns a message into the quoted message of a reply, until the server returns its own record. `name` is the sender's.
 */
export function toQuotedMessage({ id, kind, type, content, source }: Message, name: string): QuotedMessage {
  const record = { log_id: id, sender_nickname: name, msn_type: type }
  // Of the cards, only legacy ones can be quoted.
  return readQuotedMessage({ quote: { ...record, ...(kind === 'legacyCard' ? toCardRecord(source) : { content }) } })!
}

function toCardRecord(source: Message['source']) {
  const { title, tag, rows, kind, cardId, payload } = readCard(source)
  return {
    plain_text: tag ? `[${tag}] ${title}` : title,
    post_type: kind as SupplyCardType,
    post_id: cardId,
    supply_card: { ...payload, title, tag, summary: [...rows] },
  }
}
