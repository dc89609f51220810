import { isSupplyConditionDisplayLabel } from '@/domain/cards/condition'
import { formatValue, readLines, readUntypedLines } from '@/domain/cards/lines'
import type { CardRow } from '@/domain/cards/lines'
import { cardKinds, kindOfOlderMessage, kinds } from '@/domain/cards/kinds'
import type { CardKind } from '@/domain/cards/kinds'
import { firstSet, firstNonEmptyText, parseRecord, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'

export interface AnsweredCardFacts {
  senderNickname: string
  /** Empty when the answered message is no supply card. */
  postType: CardKind | ''
  typeLabel: string
  title: string
  tag: string
  summary: CardRow[]
  fallbackText: string
  postId: string | number
  /** Everything that is known of it, if the answer brings it along. */
  card?: Fields
}

/** What a supply card shows that a message answers. It may come as a record or as its JSON text. */
export function getSupplyQuoteDisplayData(answered: unknown): AnsweredCardFacts {
  const sent = parseRecord(answered)
  const snapshot = parseRecord(sent?.quote) ?? sent
  const card = valuesOf(snapshot, 'supply_card').map(parseRecord).find(Boolean)
  const postType = kindOf(snapshot, card)
  const typeLabel = postType ? kinds[postType].older?.answered ?? kinds[postType].title : '供需信息'
  const shown = postType ? snapshot : undefined
  const content = postType ? card : undefined
  return {
    senderNickname: firstNonEmptyText(...valuesOf(shown, 'sender_nickname', 'nickname')),
    postType,
    typeLabel,
    title: firstNonEmptyText(content?.title, content?.card_title) || typeLabel,
    tag: firstNonEmptyText(content?.tag, content?.tag_name),
    summary: summaryRows(content),
    fallbackText: firstNonEmptyText(...valuesOf(shown, 'plain_text')),
    postId: firstSet(...valuesOf(shown, 'post_id'), ...valuesOf(content, 'post_id', 'id')) ?? '',
    ...content && { card: content },
  }
}

function kindOf(snapshot?: Fields, card?: Fields): CardKind | '' {
  const kind = firstNonEmptyText(...valuesOf(snapshot, 'post_type'), ...valuesOf(card, 'post_type')).toLowerCase()
  return cardKinds.find(name => name === kind) ?? kindOfOlderMessage(firstSet(...valuesOf(snapshot, 'msn_type', 'type'))) ?? ''
}

/** A label may stand alone; a condition that nobody told may not. */
const summaryRows = (card?: Fields) => readLines({ summary: readUntypedLines(card) })
  .map(({ label, value }) => ({ label, value: formatValue(label, value) }))
  .filter(({ label, value }) => value || (label && !isSupplyConditionDisplayLabel(label)))
