import { shallowReactive } from 'vue'
import { TEXT } from '@/domain/messages/content'
import type { Draft, Mention } from '@/domain/messages/draft'
import type { QuotedMessage } from '@/domain/messages/quotedMessage'
import { isBlank } from '@/ui/isBlank'

/** Methods of the text field, available once it is mounted. */
export interface ComposerField {
  /** Inserts a text before the current one. The caret keeps its place in the text. */
  prepend: (text: string, mentions?: readonly Mention[]) => void
  /** Inserts at the caret. `replacedText` is the text before the caret that is replaced. */
  insertParts: (parts: readonly (string | Mention)[], replacedText?: string) => void
  /** Like `insertParts`, but opens no keyboard if the user isn't typing. */
  insertWithoutKeyboard: (parts: readonly (string | Mention)[]) => void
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
  /** The next text or picture replies to this message. Drafts and sent messages have it in `answered`. */
  quotedMessage: QuotedMessage | undefined
  /** The text between the last blank and the caret, such as "@陈". Empty while the field has no focus. */
  currentWord: string
  /** The keyboard or a panel is open. */
  isOpen: boolean
  field: ComposerField | undefined
}

export const createComposer = ({ content, mentions = [], answered }: Draft): Composer =>
  shallowReactive({
    text: content,
    mentions,
    quotedMessage: answered,
    currentWord: '',
    isOpen: false,
    field: undefined,
  })

/** The message as it would be sent now. */
export const getDraft = ({ text, mentions, quotedMessage }: Composer): Draft => ({
  type: TEXT,
  content: text.trimStart().replace(/[^\S\u3000]+$/, ''), // a mention ends with an ideographic space, which has to stay
  ...(mentions.length && { mentions }),
  ...(quotedMessage && { answered: quotedMessage }),
})

/**
 * Puts a refused message back into the composer, before the current text. Does nothing and returns false if the current
 * text replies to another message than the refused one.
 */
export function restoreDraft(composer: Composer, { content, mentions = [], answered }: Draft) {
  const isEmpty = isBlank(composer.text) && !composer.quotedMessage
  if (!isEmpty && String(composer.quotedMessage?.id) !== String(answered?.id)) return false
  composer.quotedMessage = answered
  const restoredText = composer.text ? `${content}\n` : content
  if (composer.field) composer.field.prepend(restoredText, mentions)
  else {
    composer.text = restoredText + composer.text
    composer.mentions = [...mentions, ...composer.mentions]
  }
  return true
}

/** Returns the quoted message, and removes it from the composer. */
export function takeQuotedMessage(composer: Composer) {
  const { quotedMessage } = composer
  composer.quotedMessage = undefined
  return quotedMessage
}

/** Appends a text that the page's address suggests to the stored draft. */
export function appendSuggestedText(draft: Draft | undefined, suggestedText: string): Draft {
  const { content = '', ...rest } = draft ?? {}
  return {
    ...rest,
    type: TEXT,
    content: content.includes(suggestedText) ? content : [content, suggestedText].filter(Boolean).join('\n'),
  }
}
