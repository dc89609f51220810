import { isOwnCard } from '@/domain/cards/actions'
import type { CardAction, Viewer } from '@/domain/cards/actions'
import { getFacts, getValidity } from '@/domain/cards/card'
import type { SupplyCard } from '@/domain/cards/card'
import { cardTitles } from '@/domain/cards/kinds'
import { formatDate } from '@/ui/formatTime'

/** A card in a line of the group's history. */
interface HistoryRow {
  title: string
  quantity: string
  validity: string
  date: string
  /** Who looks at it has published it: 我的询价. */
  own: string
  /** What the row says at its end, and what a tap on that does. */
  end: { text: string, action: CardAction, isUrgent?: boolean }
}

const ownNames = { inquiry: '我的询价', purchase: '我的需求', product: '我的商品' }

export function describeRow(card: SupplyCard, viewer: Viewer): HistoryRow {
  const { category, model, quantity } = getFacts(card)
  const isOwn = isOwnCard(card, viewer)
  return {
    title: [model.includes(category) ? '' : category, model].filter(Boolean).join('/') || category || card.title || cardTitles[card.kind],
    quantity: quantity || '--',
    validity: getValidity(card) || '--',
    date: card.sentAt ? formatDate(card.sentAt).slice(5) : '--',
    own: isOwn ? ownNames[card.kind] : '',
    end: card.kind === 'inquiry' ? endOfInquiry(card, isOwn) : isOwn || viewer.isRemoved ? { text: '查看', action: 'look' } : { text: '去联系', action: 'contact' },
  }
}

function endOfInquiry({ quoteCount, hasQuoted }: SupplyCard, isOwn: boolean): HistoryRow['end'] {
  const isAnswered = hasQuoted || isOwn
  const text = quoteCount ? `有${quoteCount}人报价` : isAnswered ? '0 人报价' : '我要报价'
  return { text, action: isAnswered ? 'look' : 'quote', isUrgent: !isAnswered }
}
