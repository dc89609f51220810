import { shallowReactive } from 'vue'
import type { Answered } from '@/domain/messages/answered'
import { TEXT } from '@/domain/messages/content'
import type { Draft, Mention } from '@/domain/messages/draft'
import { isBlank } from '@/ui/isBlank'

/** Milliseconds. A tap within this time is the second half of a double tap, and is ignored. */
export const SECOND_TAP = 450

/** Methods of the text field, available once it is mounted. */
export interface Field {
  /** Inserts a text before the current one. The caret keeps its place in the text. */
  prepend: (text: string, mentions?: readonly Mention[]) => void
  /** Inserts at the caret, and replaces the text `former` before it. */
  write: (parts: readonly (string | Mention)[], former?: string) => void
  /** Like `write`, but opens no keyboard if the user isn't typing. */
  add: (parts: readonly (string | Mention)[]) => void
  clear: () => void
  focus: () => void
  /** Closes the keyboard and the panels. */
  blur: () => void
}

/** The message that is being written in a room. */
export interface Composer {
  text: string
  /** Mentions in the text. */
  mentions: readonly Mention[]
  /** The message that the next text or picture replies to. */
  answered: Answered | undefined
  /** The text between the last blank and the caret, such as "@陈". Empty while the field has no focus. */
  word: string
  /** The keyboard or a panel is open. */
  isOpen: boolean
  field: Field | undefined
}

export const createComposer = ({ content, mentions = [], answered }: Draft): Composer =>
  shallowReactive({ text: content, mentions, answered, word: '', isOpen: false, field: undefined })

/** The message as it would be sent now. */
export const draftIn = ({ text, mentions, answered }: Composer): Draft => ({
  type: TEXT,
  content: text.trimStart().replace(/[^\S\u3000]+$/, ''), // a mention ends with an ideographic space, which has to stay
  ...mentions.length && { mentions },
  ...answered && { answered },
})

/**
 * Puts a message that couldn't be sent before the current text. Returns false if both reply to different messages, and
 * changes nothing then.
 */
export function putBack(composer: Composer, { content, mentions = [], answered }: Draft) {
  const isFree = isBlank(composer.text) && !composer.answered
  if (!isFree && String(composer.answered?.id) !== String(answered?.id)) return false
  composer.answered = answered
  const text = composer.text ? `${content}\n` : content
  if (composer.field) composer.field.prepend(text, mentions)
  else {
    composer.text = text + composer.text
    composer.mentions = [...mentions, ...composer.mentions]
  }
  return true
}

/** Returns the quoted message and clears it: only one message replies to it. */
export function takeAnswered(composer: Composer) {
  const { answered } = composer
  composer.answered = undefined
  return answered
}

/** The stored draft, followed by a text that the page suggests. */
export function withOffered(draft: Draft | undefined, offered: string): Draft {
  const { content = '', ...rest } = draft ?? {}
  return { ...rest, type: TEXT, content: content.includes(offered) ? content : [content, offered].filter(Boolean).join('\n') }
}
