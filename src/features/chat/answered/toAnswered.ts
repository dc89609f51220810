import type { SupplyCardType } from '@/api/supply'
import { readCard } from '@/domain/cards/card'
import { readAnswered } from '@/domain/messages/answered'
import type { Answered } from '@/domain/messages/answered'
import type { Message } from '@/domain/messages/message'

/** Turns a message into the quoted message of a reply, until the server returns its own record. `name` is the sender's. */
export function toAnswered({ id, kind, type, content, source }: Message, name: string): Answered {
  const record = { log_id: id, sender_nickname: name, msn_type: type }
  return readAnswered({ quote: { ...record, ...kind === 'supplyCard' ? toCardRecord(source) : { content } } })!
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
