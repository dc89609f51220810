import type { QuotedMessageRecord, MessageRecord } from '@/api/chats'
import { formatInlineEmojiPreview } from './inlineEmoji'

/** A quoted message: the copy of it that a reply contains. */
export interface QuotedMessage {
  id: string | number
  /** Name of the author. */
  name: string
  type: number
  /** One line of text. */
  text: string
  /** URL of a picture; empty for other kinds. */
  picture: string
  /** The server's record. Cards are read from it. */
  source: QuotedMessageRecord
}

const PICTURE = 3 // message type, as in `content.ts`, which imports this file

/** The message that this one quotes. */
export function readQuotedMessage({
  quote,
  quote_log_id,
}: Pick<MessageRecord, 'quote' | 'quote_log_id'>): QuotedMessage | undefined {
  if (!quote || !Object.keys(quote).length) return undefined
  const { log_id, msn_type = 0, content = '', image, plain_text } = quote
  const picture = image || (msn_type === PICTURE ? content : '')
  return {
    id: log_id || quote_log_id || 0,
    name: quote.sender_nickname ?? '',
    type: msn_type,
    text: msn_type === PICTURE || picture ? '[图片]' : formatInlineEmojiPreview(plain_text || content).trim(),
    picture: picture === '[图片]' ? '' : picture, // a placeholder in place of the URL
    source: quote,
  }
}
