import type { MessageRecord } from '@/api/chats'
import { isolateDirection } from '@/ui/isolateDirection'
import { readContent } from './content'
import { formatInlineEmojiPreview } from './inlineEmoji'
import { getKind, getPreviewText } from './kinds'
import { getSupplyQuoteDisplayData } from './quotedCard'

/** The message as one line, without its author. */
export function getMessageBodyPreview(message: MessageRecord = {}) {
  const { kind, type } = readContent(message)
  if (kind === 'withdrawn') return '撤回了一条消息'
  if (getKind(kind).showsText !== 'everywhere') return getPreviewText(type) // such as [图片]
  return formatInlineEmojiPreview(message.plain_text || message.msn || '暂无消息')
}

const MAX_NAME_LENGTH = 10

/** Shortens the name, so that the text after it has room. */
export function shortenName(name: string) {
  const letters = [...name.trim()]
  return letters.length > MAX_NAME_LENGTH ? `${letters.slice(0, MAX_NAME_LENGTH - 1).join('')}…` : letters.join('')
}

interface PreviewOptions {
  isGroup?: boolean
  /** The viewer wrote it. */
  isCurrentUser?: boolean
  senderName?: string
}

/**
 * Preview line for lists and banners. In groups it includes the author, and says if the message quotes a supply card.
 */
export function formatChatMessagePreview(
  message: MessageRecord = {},
  { isGroup, isCurrentUser, senderName = '' }: PreviewOptions = {},
) {
  const body = getMessageBodyPreview(message)
  if (!isGroup) return body
  const { event, answered } = readContent(message)
  const { postType, typeLabel } = getSupplyQuoteDisplayData(answered?.source) // the quoted supply card
  const text = postType ? `[引用${typeLabel}] ${body}` : body
  if (event) return `系统消息：${isolateDirection(text)}`
  const sender = isCurrentUser ? '' : isolateDirection(shortenName(senderName))
  return sender ? `${sender}：${text}` : text
}
