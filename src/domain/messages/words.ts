import { parseInlineEmojiContent } from './emoji'
import type { EmojiEntry } from './emoji'

/** A piece of what somebody wrote: plain words, an emoji, an address to follow, or the name of who is called. */
type Word = string | EmojiEntry | { link: string } | { call: string }

/** An address ends where Chinese goes on, and before the point of its sentence. */
const link = String.raw`(?:https?:\/\/|orvapp:\/\/|www\.)[\w\-.~:/?#[\]@!$&'()*+,;=%]*[\w\-~/#&=%]`
/** A wide space ends a name that may have spaces; where there is none, any does. */
const call = String.raw`@[^@\u3000\n]{1,40}(?=\u3000)|@\S+`

const links = new RegExp(`(${link})`, 'gi')
const linksAndCalls = new RegExp(`(${link}|${call})`, 'gi')

/** `calls` says that the text calls people: then names stand out in it. */
export function readWords(text: string, calls = false): Word[] {
  const parts = parseInlineEmojiContent(text)
  if (!/:\/\/|www\.|@/i.test(text)) return parts // as most texts
  const pieces = calls ? linksAndCalls : links
  return parts.flatMap((part): Word | Word[] => {
    if (typeof part !== 'string') return part
    return part.split(pieces).flatMap((piece, place): Word | Word[] => {
      if (place % 2 === 0) return piece || []
      return piece.startsWith('@') ? { call: piece } : { link: piece }
    })
  })
}
