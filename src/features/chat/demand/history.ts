import { getCardActions, isOwnCard } from '@/domain/cards/actions'
import type { CardAction, Viewer } from '@/domain/cards/actions'
import { getFacts, getValidity } from '@/domain/cards/card'
import type { SupplyCard } from '@/domain/cards/card'
import { kinds, takesQuotes } from '@/domain/cards/kinds'
import { formatDate } from '@/ui/formatTime'

/** A row in the group's history of cards. */
interface HistoryRow {
  title: string
  quantity: string
  validity: string
  date: string
  /** Label of the user's own cards: 我的询价. */
  own: string
  /** Text at the end of the row, and the action on tap. */
  end: { text: string, action: CardAction, isUrgent?: boolean }
}

/** Not every server sorts them. Cards without a time come last. */
export const newestFirst = (cards: readonly SupplyCard[]) => cards.toSorted((one, other) => other.sentAt - one.sentAt)

export function describeRow(card: SupplyCard, viewer: Viewer): HistoryRow {
  const { category, model, quantity } = getFacts(card)
  const isOwn = isOwnCard(card, viewer)
  return {
    title: [model.includes(category) ? '' : category, model].filter(Boolean).join('/') || category || card.title || kinds[card.kind].title,
    quantity: quantity || '--',
    validity: getValidity(card) || '--',
    date: card.sentAt ? formatDate(card.sentAt).slice(5) : '--',
    own: isOwn ? kinds[card.kind].own : '',
    end: endOf(card, viewer),
  }
}

function endOf(card: SupplyCard, viewer: Viewer): HistoryRow['end'] {
  const { quoteCount, hasQuoted } = card
  const answer = getCardActions(card, viewer).find(action => action === 'quote' || action === 'contact')
  if (!takesQuotes(card.kind)) return answer ? { text: '去联系', action: answer } : { text: '查看', action: 'look' }
  const mayQuote = answer !== undefined && !hasQuoted
  const textWithoutQuotes = mayQuote ? '我要报价' : '0 人报价'
  return { text: quoteCount ? `有${quoteCount}人报价` : textWithoutQuotes, action: mayQuote ? answer : 'look', isUrgent: mayQuote }
}
