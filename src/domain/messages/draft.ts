import type { Id } from '@/api/parameters'
import { inLine } from '@/ui/inLine'
import type { Answered } from './answered'

/** Somebody whom a text calls. In the text stands `mentionText`. */
export interface Mention {
  /** `all` is everybody in the group. */
  id: Id
  name: string
}

/** What somebody writes: one thing from the field to the frame and, when the server refuses it, back into the field. */
export interface Draft {
  type: number
  /** A text, an address, an id or the JSON of a card: as the type has it. */
  content: string
  answered?: Answered
  mentions?: readonly Mention[]
}

export const EVERYBODY: Mention = { id: 'all', name: '所有人' }

const LONGEST_NAME = 40

/** Calls somebody by a name that fits into a text, and turns nothing around that stands behind it. */
export const callBy = (id: Id, name: string): Mention =>
  ({ id, name: inLine([...name.replace(/\s+/g, ' ')].slice(0, LONGEST_NAME).join('')) })

/** A text calls either everybody or single members. */
export const clashesWith = ({ id }: Mention, other: Id) => String(id) !== String(other) && [id, other].includes(EVERYBODY.id)

/** The wide space says where the name ends. */
export const mentionText = ({ name }: Mention) => `@${name}\u3000`

/** A text in its order: words, and those whom it calls. */
export function splitMentions(content: string, mentions: readonly Mention[] = []): (string | Mention)[] {
  let parts: (string | Mention)[] = [content]
  for (const mention of mentions) {
    parts = parts.flatMap(part => typeof part !== 'string'
      ? part
      : part.split(mentionText(mention)).flatMap((words, place) => place ? [mention, words] : words))
  }
  return parts.filter(Boolean)
}
