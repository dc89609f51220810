import { parseInlineEmojiContent } from './emoji'
import type { EmojiEntry } from './emoji'

/** A part of a message's text: plain text, an emoji, a link, or a mention. */
type Word = string | EmojiEntry | { link: string } | { call: string }

/** A link ends before Chinese text and before the final punctuation mark. */
const link = String.raw`(?:https?:\/\/|orvapp:\/\/|www\.)[\w\-.~:/?#[\]@!$&'()*+,;=%]*[\w\-~/#&=%]`
/** A mention ends at an ideographic space, so that names can contain spaces. Without one, it ends at any space. */
const call = String.raw`@[^@\u3000\n]{1,40}(?=\u3000)|@\S+`

const links = new RegExp(`(${link})`, 'gi')
const linksAndCalls = new RegExp(`(${link}|${call})`, 'gi')

/** With `calls`, mentions are separate parts, too. */
export function readWords(text: string, calls = false): Word[] {
  const parts = parseInlineEmojiContent(text)
  if (!/:\/\/|www\.|@/i.test(text)) return parts // most texts have neither links nor mentions
  const pieces = calls ? linksAndCalls : links
  return parts.flatMap((part): Word | Word[] => {
    if (typeof part !== 'string') return part
    return part.split(pieces).flatMap((piece, index): Word | Word[] => {
      if (index % 2 === 0) return piece || []
      return piece.startsWith('@') ? { call: piece } : { link: piece }
    })
  })
}
