import { shallowReactive } from 'vue'
import type { Answered } from '@/domain/messages/answered'
import { TEXT } from '@/domain/messages/content'
import type { Draft, Mention } from '@/domain/messages/draft'
import { isBlank } from '@/ui/isBlank'

/** In ms. A tap that follows sooner is the second half of a double tap, and means nothing new. */
export const SECOND_TAP = 450

/** What the text field can do; the field itself offers it once it is there. */
export interface Field {
  /** Puts a text in front of what is written, and leaves the caret at its words. */
  prepend: (text: string, mentions?: readonly Mention[]) => void
  /** Writes at the caret, in the place of the `former` words before it if they are named. */
  write: (parts: readonly (string | Mention)[], former?: string) => void
  /** The same, and who isn't typing gets no keyboard for it. */
  add: (parts: readonly (string | Mention)[]) => void
  clear: () => void
  focus: () => void
  /** Puts keyboard and panels away. */
  blur: () => void
}

/** What is being written in a room, for all who add to it or follow it. */
export interface Composer {
  text: string
  /** Whom the text calls. */
  mentions: readonly Mention[]
  /** What the next text or picture answers. */
  answered: Answered | undefined
  /** The words right before the caret, back to the last blank, such as "@陈"; empty while nobody types there. */
  word: string
  /** The phone's keyboard or a panel is open for it. The messages need the room that is left. */
  isOpen: boolean
  field: Field | undefined
}

export const createComposer = ({ content, mentions = [], answered }: Draft): Composer =>
  shallowReactive({ text: content, mentions, answered, word: '', isOpen: false, field: undefined })

/** All of it, as it would be sent now. */
export const draftIn = ({ text, mentions, answered }: Composer): Draft => ({
  type: TEXT,
  content: text.trimStart().replace(/[^\S\u3000]+$/, ''), // a name ends with its wide space
  ...mentions.length && { mentions },
  ...answered && { answered },
})

/**
 * Brings something back that couldn't be sent, before what was written since. Words that answer something else stay apart
 * from these; then it answers that there was no place.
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

/** One message answers it, the next one doesn't. */
export function takeAnswered(composer: Composer) {
  const { answered } = composer
  composer.answered = undefined
  return answered
}

/** What was left here, and below it a text that somebody offers. */
export function withOffered(draft: Draft | undefined, offered: string): Draft {
  const { content = '', ...rest } = draft ?? {}
  return { ...rest, type: TEXT, content: content.includes(offered) ? content : [content, offered].filter(Boolean).join('\n') }
}
