import type { AnsweredRecord, MessageRecord } from '@/api/chats'
import { formatInlineEmojiPreview } from './inlineEmoji'

/** The message that another one answers, as it was then. It goes with what is written, and comes back with the server's message. */
export interface Answered {
  id: string | number
  /** Who had written it. */
  name: string
  type: number
  /** In one line. */
  text: string
  /** The address of a picture; empty for anything else. */
  picture: string
  /** The server's record, for cards. */
  source: AnsweredRecord
}

const PICTURE = 3

/** What a message from the server answers. */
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
