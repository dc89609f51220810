import type { QuoteObstacle } from '@/api/supply'
import { isActive } from './card'
import type { SupplyCard } from './card'
import { kinds, takesQuotes } from './kinds'
import type { AnyKind } from './kinds'

/** Actions on a card, with their button texts. */
export const actionLabels = {
  close: '关闭',
  edit: '编辑',
  quote: '我要报价',
  contact: '去联系',
  look: '查看',
  forward: '复制转发',
}
export type CardAction = keyof typeof actionLabels

/** The user who looks at the card, and where. */
export interface Viewer {
  id: string | number
  /** Removed from the group: the user can read there, but not contact others. */
  isRemoved?: boolean
  /** In a private chat, not in a group. */
  isPrivate?: boolean
}

export function isOwnCard({ isOwnMessage, publisher }: SupplyCard, { id }: Viewer) {
  return isOwnMessage || (publisher.id !== '' && Boolean(id) && String(publisher.id) === String(id))
}

interface QuoteContext {
  isOwn: boolean
  /** The card is closed or expired. */
  isOver: boolean
}

/**
 * The text for each reason why a user can't quote on a card; false if the reason doesn't apply. The local server has
 * the same list.
 */
const obstacleTexts: Record<QuoteObstacle, (kind: AnyKind, context: QuoteContext) => string | false> = {
  own: (_, { isOwn }) => isOwn && '不能给自己报价',
  over: (kind, { isOver }) => isOver && `该${kinds[kind].name}已失效`,
  kind: kind => !takesQuotes(kind) && '仅询价可报价',
}

/** Why the user can't quote, as a text. Empty when they can. */
export const getQuoteObstacle = (kind: AnyKind, context: QuoteContext) =>
  Object.values(obstacleTexts)
    .map(getText => getText(kind, context))
    .find(Boolean) || ''

/** Actions that the viewer may take, in the order of the buttons. `isOver`: the card is closed or expired. */
export function getCardActions(card: SupplyCard, viewer: Viewer, isOver = !isActive(card)): CardAction[] {
  if (card.isUnchecked) return [] // the content comes from a link, which anyone can forge
  const isOwn = isOwnCard(card, viewer)
  // Private inquiries are legacy cards and not in 发布管理: their quotes can only be read here.
  if (isOver) return isOwn && card.isLegacy && card.quoteCount ? ['look'] : []
  if (isOwn && !card.isLegacy) return ['close', 'edit', 'forward']
  // A legacy card can't be changed; in a private chat, 查看 opens its quotes.
  if (isOwn) return viewer.isPrivate ? ['look', 'forward'] : ['forward']
  const canQuote = !getQuoteObstacle(card.kind, { isOwn, isOver: false })
  if (canQuote) return ['quote', 'forward']
  return kinds[card.kind].mainAction === 'contact' && !viewer.isRemoved ? ['contact', 'forward'] : ['forward']
}

export const canPerform = (action: CardAction, card: SupplyCard, viewer: Viewer) =>
  getCardActions(card, viewer).includes(action)
