import { firstSet, valuesOf } from './fields'
import type { Fields } from './fields'
import { formatInlineEmojiPreview } from './inlineEmoji'
import { getSupplyQuoteDisplayData } from './supplyQuote'

/** What stands for a message that isn't text. */
export const CHAT_MESSAGE_TYPE_PREVIEW: Readonly<Record<number, string>> = Object.freeze({
  2: '[表情]',
  3: '[图片]',
  4: '[商品]',
  5: '[订单]',
  6: '[退款单]',
  7: '[预售商品]',
  8: '[拼团商品]',
  9: '[发布商品]',
  10: '[发布求购]',
  11: '[报价信息]',
  12: '[视频]',
  20: '[询价信息]',
  21: '[求购信息]',
  22: '[商品信息]',
  23: '[询价信息]',
  24: '[求购信息]',
  25: '[商品信息]',
})

const TEXT = 1
const WITHDRAWN = 100

/** The message in one line, without saying who wrote it. */
export function getMessageBodyPreview(message?: Fields) {
  const type = Number(firstSet(...valuesOf(message, 'msn_type')) ?? TEXT)
  if (type !== TEXT && type !== WITHDRAWN) return CHAT_MESSAGE_TYPE_PREVIEW[type] ?? '[消息]'
  return formatInlineEmojiPreview(firstSet(...valuesOf(message, 'plain_text', 'msn', 'content')) ?? '暂无消息')
}

export interface PreviewOptions {
  isGroup?: boolean
  /** The person who looks at it wrote it. */
  isCurrentUser?: boolean
  senderName?: string
}

/** The line that lists and banners show. In groups it also says who wrote it, and whether it answers a supply card. */
export function formatChatMessagePreview(message?: Fields, { isGroup, isCurrentUser, senderName = '' }: PreviewOptions = {}) {
  const body = getMessageBodyPreview(message)
  if (!isGroup) return body
  const { postType, typeLabel } = getSupplyQuoteDisplayData(message?.quote)
  const line = postType ? `[引用${typeLabel}] ${body}` : body
  if (message?.is_system === 1) return `系统消息：${line}`
  const sender = isCurrentUser ? '' : senderName.trim()
  return sender ? `${sender}：${line}` : line
}
