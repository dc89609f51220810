import { parseInlineEmojiContent } from './emoji'
import type { EmojiEntry } from './emoji'

/** A part of a message's text: plain text, an emoji, a link, or a mention. */
type TextPart = string | EmojiEntry | { link: string } | { mention: string }

/** A link ends before Chinese text and before the final punctuation mark. */
const linkPattern = String.raw`(?:https?:\/\/|orvapp:\/\/|www\.)[\w\-.~:/?#[\]@!$&'()*+,;=%]*[\w\-~/#&=%]`
/** A mention ends at an ideographic space, so that names can contain spaces. Without one, it ends at any space. */
const mentionPattern = String.raw`@[^@\u3000\n]{1,40}(?=\u3000)|@\S+`

const linksRegExp = new RegExp(`(${linkPattern})`, 'gi')
const linksAndMentionsRegExp = new RegExp(`(${linkPattern}|${mentionPattern})`, 'gi')

/** Splits a text into plain text, emoji, links and, if wanted, mentions. */
export function splitText(text: string, withMentions = false): TextPart[] {
  const parts = parseInlineEmojiContent(text)
  if (!/:\/\/|www\.|@/i.test(text)) return parts // most texts have neither links nor mentions
  const pattern = withMentions ? linksAndMentionsRegExp : linksRegExp
  return parts.flatMap((part): TextPart | TextPart[] => {
    if (typeof part !== 'string') return part
    return part.split(pattern).flatMap((piece, index): TextPart | TextPart[] => {
      if (index % 2 === 0) return piece || [] // `split` returns the text between the matches and the matches in turn
      return piece.startsWith('@') ? { mention: piece } : { link: piece }
    })
  })
}
