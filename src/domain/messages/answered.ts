import type { AnsweredRecord, MessageRecord } from '@/api/chats'
import { formatInlineEmojiPreview } from './inlineEmoji'

/** Copy of the message that another one replies to. It is sent with the reply, and comes back with the server's message. */
export interface Answered {
  id: string | number
  /** Name of the author. */
  name: string
  type: number
  /** One line of text. */
  text: string
  /** Address of a picture; empty for other kinds. */
  picture: string
  /** The server's record, for cards. */
  source: AnsweredRecord
}

const PICTURE = 3

/** The message that this one replies to. */
export function readAnswered({ quote, quote_log_id }: Pick<MessageRecord, 'quote' | 'quote_log_id'>): Answered | undefined {
  if (!quote || !Object.keys(quote).length) return undefined
  const { log_id, msn_type = 0, content = '', image, plain_text } = quote
  const picture = image || (msn_type === PICTURE ? content : '')
  return {
    id: log_id || quote_log_id || 0,
    name: quote.sender_nickname ?? '',
    type: msn_type,
    text: msn_type === PICTURE || picture ? '[图片]' : formatInlineEmojiPreview(plain_text || content).trim(),
    picture: picture === '[图片]' ? '' : picture,
    source: quote,
  }
}
