import { getServerTime } from '@/platform/serverTime'
import { isActive } from './card'
import type { SupplyCard } from './card'
import { kinds } from './kinds'
import type { AnyKind } from './kinds'

/** What people can do with a card, by its word on the button. */
export const actionWords = {
  close: '关闭',
  edit: '编辑',
  quote: '我要报价',
  contact: '去联系',
  look: '查看',
  forward: '复制转发',
}
export type CardAction = keyof typeof actionWords

/** Who looks at a card. */
export interface Viewer {
  id: string | number
  /** Who was taken out of the group can still read there, and no longer get in touch with others. */
  isRemoved?: boolean
  /** Between two people, not in a group. */
  isPrivate?: boolean
}

export function isOwnCard({ isOwnMessage, publisher }: SupplyCard, { id }: Viewer) {
  return isOwnMessage || (publisher.id !== '' && Boolean(id) && String(publisher.id) === String(id))
}

/** The one place that says who may answer a card, and how: with a price, or by getting in touch. */
export const answerTo = (kind: AnyKind, isOwn: boolean) => isOwn ? undefined : kinds[kind].answer

/** Who may do what, in the order of the buttons. */
export function getCardActions(card: SupplyCard, viewer: Viewer, now = getServerTime()): CardAction[] {
  if (!isActive(card, now)) return []
  const isOwn = isOwnCard(card, viewer)
  if (isOwn) return card.isLive ? ['close', 'edit', 'forward'] : viewer.isPrivate ? ['look', 'forward'] : ['forward']
  const answer = answerTo(card.kind, isOwn)
  return !answer || (answer === 'contact' && viewer.isRemoved) ? ['forward'] : [answer, 'forward']
}

export const mayDo = (action: CardAction, card: SupplyCard, viewer: Viewer, now?: number) => getCardActions(card, viewer, now).includes(action)

/** Why somebody may not quote, in words for them; empty when they may. */
export function whyNotQuote(card: SupplyCard, viewer: Viewer) {
  if (mayDo('quote', card, viewer)) return ''
  if (isOwnCard(card, viewer)) return '不能给自己报价'
  return isActive(card) ? '仅询价可报价' : '该询价已失效'
}
