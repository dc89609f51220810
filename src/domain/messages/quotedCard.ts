import type { QuotedMessageRecord } from '@/api/chats'
import type { Id } from '@/api/parameters'
import type { SupplyCardPayload } from '@/api/supply'
import { isSupplyConditionDisplayLabel } from '@/domain/cards/condition'
import { cardKinds, findLegacyCardKind, kinds } from '@/domain/cards/kinds'
import type { CardKind } from '@/domain/cards/kinds'
import { formatSummaryValue, readSummaryRows } from '@/domain/cards/summaryRows'
import type { CardRow } from '@/domain/cards/summaryRows'

/** The texts of a quoted supply card, for its view in a reply. */
export interface QuotedCardFacts {
  senderNickname: string
  /** The kind of card. Empty if the quoted message isn't a supply card. */
  postType: CardKind | ''
  typeLabel: string
  title: string
  tag: string
  summary: CardRow[]
  /** Shown if only the kind of card is known. */
  fallbackText: string
  postId: Id
  /** The whole card, when the server includes it. */
  card?: Partial<SupplyCardPayload>
}

/** For quoted messages that aren't a supply card. */
const notACard: QuotedCardFacts = {
  senderNickname: '',
  postType: '',
  typeLabel: '供需信息',
  title: '供需信息',
  tag: '',
  summary: [],
  fallbackText: '',
  postId: '',
}

/**
 * Reads the supply card that a message quotes: the "quote" in the name isn't a price. For other quoted messages, only
 * the default texts are set.
 */
export function getSupplyQuoteDisplayData(quotedRecord: QuotedMessageRecord = {}): QuotedCardFacts {
  const { post_type, msn_type, supply_card: card } = quotedRecord
  const postType = cardKinds.find(kind => kind === post_type) ?? findLegacyCardKind(msn_type)
  if (!postType) return notACard

  const { legacy, title } = kinds[postType]
  const typeLabel = legacy?.quotedTitle ?? title // in quotes, current cards have the title of legacy cards
  return {
    senderNickname: quotedRecord.sender_nickname ?? '',
    postType,
    typeLabel,
    title: card?.title || typeLabel,
    tag: card?.tag ?? '',
    summary: card ? getDisplayRows(card) : [],
    fallbackText: quotedRecord.plain_text ?? '',
    postId: quotedRecord.post_id ?? '',
    card,
  }
}

/** Rows with only a label are kept, except for the condition. */
const getDisplayRows = (card: Partial<SupplyCardPayload>) =>
  readSummaryRows(card)
    .map(({ label, value }) => ({ label, value: formatSummaryValue(label, value) }))
    .filter(({ label, value }) => value || (label && !isSupplyConditionDisplayLabel(label)))
