import { firstNonEmptyText, firstSet, parseRecord, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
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
  source: Fields
}

const PICTURE = 3

/** What a message from the server answers. */
export function readAnswered(message: Fields): Answered | undefined {
  const sent = valuesOf(message, 'quote', 'quote_snapshot', 'quote_data').map(parseRecord).find(Boolean)
  const source = parseRecord(sent?.quote) ?? sent
  if (!source || !Object.keys(source).length) return undefined
  const type = Number(firstSet(...valuesOf(source, 'msn_type'), source.type)) || 0
  const content = firstNonEmptyText(source.content, source.msn)
  const picture = firstNonEmptyText(...valuesOf(source, 'image'), source.img, ...valuesOf(source, 'image_url'), type === PICTURE ? content : '')
  return {
    id: firstSet(...valuesOf(source, 'log_id', 'quote_log_id')) ?? firstSet(...valuesOf(message, 'quote_log_id')) ?? 0,
    name: firstNonEmptyText(...valuesOf(source, 'sender_nickname'), source.nickname),
    type,
    text: type === PICTURE || picture ? '[图片]' : formatInlineEmojiPreview(firstNonEmptyText(...valuesOf(source, 'plain_text'), content)),
    picture: picture === '[图片]' ? '' : picture,
    source,
  }
}
