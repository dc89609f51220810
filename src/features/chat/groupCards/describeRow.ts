import { getCardActions, isOwnCard } from '@/domain/cards/actions'
import type { CardAction, Viewer } from '@/domain/cards/actions'
import { getFacts, getValidity } from '@/domain/cards/card'
import type { SupplyCard } from '@/domain/cards/card'
import { kinds, takesQuotes } from '@/domain/cards/kinds'
import { formatDate } from '@/ui/formatTime'

/** A row in the group's history of cards. */
interface HistoryRowContent {
  title: string
  quantity: string
  validity: string
  date: string
  /** Label of the user's own cards, such as 我的询价. Empty for others. */
  ownLabel: string
  /** The button of other users' cards. The user's own cards show its text only. */
  button: { text: string; action: CardAction; isUrgent?: boolean }
}

/** Some servers return the cards unsorted. Cards without a time come last. */
export const sortNewestFirst = (cards: readonly SupplyCard[]) =>
  cards.toSorted((one, other) => other.sentAt - one.sentAt)

export function describeRow(card: SupplyCard, viewer: Viewer): HistoryRowContent {
  const { category, model, quantity } = getFacts(card)
  const isOwn = isOwnCard(card, viewer)
  const categoryAndModel = [model.includes(category) ? '' : category, model].filter(Boolean).join('/')
  return {
    title: categoryAndModel || card.title || kinds[card.kind].title,
    quantity: quantity || '--',
    validity: getValidity(card) || '--',
    date: card.sentAt ? formatDate(card.sentAt).slice(5) : '--', // without the year
    ownLabel: isOwn ? kinds[card.kind].ownLabel : '',
    button: getRowButton(card, viewer),
  }
}

function getRowButton(card: SupplyCard, viewer: Viewer): HistoryRowContent['button'] {
  const { quoteCount, hasQuoted } = card
  const mainAction = getCardActions(card, viewer).find(action => action === 'quote' || action === 'contact')
  if (!takesQuotes(card.kind))
    return mainAction ? { text: '去联系', action: mainAction } : { text: '查看', action: 'look' }
  const mayQuote = mainAction !== undefined && !hasQuoted
  const textWithoutQuotes = mayQuote ? '我要报价' : '0 人报价'
  return {
    text: quoteCount ? `有${quoteCount}人报价` : textWithoutQuotes,
    action: mayQuote ? mainAction : 'look',
    isUrgent: mayQuote,
  }
}
