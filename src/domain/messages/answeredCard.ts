import type { AnsweredRecord } from '@/api/chats'
import type { Id } from '@/api/parameters'
import type { SupplyCardPayload } from '@/api/supply'
import { isSupplyConditionDisplayLabel } from '@/domain/cards/condition'
import { cardKinds, findLegacyCardKind, kinds } from '@/domain/cards/kinds'
import type { CardKind } from '@/domain/cards/kinds'
import { formatSummaryValue, readSummaryRows } from '@/domain/cards/summaryRows'
import type { CardRow } from '@/domain/cards/summaryRows'

export interface AnsweredCardFacts {
  senderNickname: string
  /** Empty unless the reply is to a supply card. */
  postType: CardKind | ''
  typeLabel: string
  title: string
  tag: string
  summary: CardRow[]
  fallbackText: string
  postId: Id
  /** The whole card, when the server includes it. */
  card?: Partial<SupplyCardPayload>
}

/** Content of a supply card within a reply. */
export function getSupplyQuoteDisplayData(answered: AnsweredRecord = {}): AnsweredCardFacts {
  const postType = cardKinds.find(kind => kind === answered.post_type) ?? findLegacyCardKind(answered.msn_type) ?? ''
  const typeLabel = postType ? kinds[postType].legacy?.quotedTitle ?? kinds[postType].title : '供需信息'
  const { sender_nickname = '', plain_text = '', post_id = '', supply_card: card } = postType ? answered : {}
  return {
    senderNickname: sender_nickname,
    postType,
    typeLabel,
    title: card?.title || typeLabel,
    tag: card?.tag ?? '',
    summary: card ? getDisplayRows(card) : [],
    fallbackText: plain_text,
    postId: post_id,
    ...card && { card },
  }
}

/** Keeps labels without a value, except for the condition. */
const getDisplayRows = (card: Partial<SupplyCardPayload>) => readSummaryRows(card)
  .map(({ label, value }) => ({ label, value: formatSummaryValue(label, value) }))
  .filter(({ label, value }) => value || (label && !isSupplyConditionDisplayLabel(label)))
