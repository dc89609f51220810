import type { Id } from '@/api/parameters'
import { isolateDirection } from '@/ui/isolateDirection'
import type { QuotedMessage } from './quotedMessage'

/** A mentioned user. The message's text contains `getMentionText(mention)`. */
export interface Mention {
  /** `all` stands for all members. */
  id: Id
  name: string
}

/** An unsent message. If the server refuses it, it returns to the composer unchanged. */
export interface Draft {
  /** The server's message type, such as `PICTURE` in `content.ts`. */
  type: number
  /** Text, URL, id or JSON, depending on the type. */
  content: string
  /** The quoted message. Drafts are stored on phones, so this name can't change. */
  answered?: QuotedMessage
  mentions?: readonly Mention[]
}

export const ALL_MEMBERS: Mention = { id: 'all', name: '所有人' }

const MAX_NAME_LENGTH = 40

/**
 * Creates a mention. Cuts long names and removes characters that would break the line or change the direction of the
 * following text.
 */
export const createMention = (id: Id, name: string): Mention => ({
  id,
  name: isolateDirection([...name.replace(/\s+/g, ' ')].slice(0, MAX_NAME_LENGTH).join('')),
})

/** Whether one of the two stands for all members and the other for a single user. A text can't mention both. */
export const conflictsWith = ({ id }: Mention, otherId: Id) =>
  String(id) !== String(otherId) && [id, otherId].includes(ALL_MEMBERS.id)

/** The ideographic space marks the end of the name. */
export const getMentionText = ({ name }: Mention) => `@${name}\u3000`

/** Splits a text into plain text and mentions. */
export function splitMentions(content: string, mentions: readonly Mention[] = []): (string | Mention)[] {
  let parts: (string | Mention)[] = [content]
  for (const mention of mentions) {
    parts = parts.flatMap(part =>
      typeof part !== 'string'
        ? part
        : part.split(getMentionText(mention)).flatMap((text, index) => (index ? [mention, text] : text)),
    )
  }
  return parts.filter(Boolean)
}
