import { readCard } from '@/domain/cards/card'
import type { Message } from '@/domain/messages/message'
import { readQuote } from '@/domain/messages/quote'
import type { Quote } from '@/domain/messages/quote'

/** The message as an answer quotes it, until the server's own record of it comes back. `name` is its sender's. */
export function newQuote({ id, kind, type, content, source }: Message, name: string): Quote {
  const quoted = { log_id: id, sender_nickname: name, msn_type: type }
  return readQuote({ quote: { ...quoted, ...kind === 'supplyCard' ? quoteCard(source) : { content } } })!
}

function quoteCard(source: Message['source']) {
  const { title, tag, rows, kind, cardId, payload } = readCard(source)
  return {
    plain_text: tag ? `[${tag}] ${title}` : title,
    post_type: kind,
    post_id: cardId,
    supply_card: { ...payload, title, tag, summary: rows },
  }
}
