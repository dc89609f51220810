import { isActive } from './card'
import type { SupplyCard } from './card'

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

/** The one place that says who may do what, in the order of the buttons. */
export function getCardActions(card: SupplyCard, viewer: Viewer, now = Date.now()): CardAction[] {
  if (!isActive(card, now)) return []
  if (isOwnCard(card, viewer)) return card.isLive ? ['close', 'edit', 'forward'] : viewer.isPrivate ? ['look', 'forward'] : ['forward']
  if (card.kind === 'inquiry') return ['quote', 'forward']
  return viewer.isRemoved ? ['forward'] : ['contact', 'forward']
}

export const mayDo = (action: CardAction, card: SupplyCard, viewer: Viewer, now?: number) => getCardActions(card, viewer, now).includes(action)
