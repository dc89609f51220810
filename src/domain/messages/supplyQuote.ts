import { isSupplyConditionDisplayLabel, normalizeSupplyConditionDisplay } from '@/domain/cards/condition'
import { firstSet, firstNonEmptyText, isRecord, parseRecord, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'

/** Replies can quote a supply card; these are its kinds, and the messages that carried them. */
const labels = { inquiry: '询价单', purchase: '求购信息', product: '商品信息' }
const messageTypes: Record<number, SupplyQuoteKind> = { 20: 'inquiry', 21: 'purchase', 22: 'product' }

type SupplyQuoteKind = keyof typeof labels

export interface SupplyQuoteDisplayData {
  senderNickname: string
  /** Empty when the quoted message is no supply card. */
  postType: SupplyQuoteKind | ''
  typeLabel: string
  title: string
  tag: string
  summary: { label: string, value: string }[]
  fallbackText: string
  postId: string | number
  /** Everything that is known of it, if the quote brings it along. */
  card?: Fields
}

/** What a quoted supply card shows. The quote may come as a record or as its JSON text. */
export function getSupplyQuoteDisplayData(quote: unknown): SupplyQuoteDisplayData {
  const sent = parseRecord(quote)
  const snapshot = parseRecord(sent?.quote) ?? sent
  const card = valuesOf(snapshot, 'supply_card').map(parseRecord).find(Boolean)
  const postType = kindOf(snapshot, card)
  const typeLabel = postType ? labels[postType] : '供需信息'
  const shown = postType ? snapshot : undefined
  const content = postType ? card : undefined
  return {
    senderNickname: firstNonEmptyText(...valuesOf(shown, 'sender_nickname', 'nickname')),
    postType,
    typeLabel,
    title: firstNonEmptyText(content?.title, content?.card_title) || typeLabel,
    tag: firstNonEmptyText(content?.tag, content?.tag_name),
    summary: summaryRows(valuesOf(content, 'summary', 'summary_list').find(Array.isArray)),
    fallbackText: firstNonEmptyText(...valuesOf(shown, 'plain_text')),
    postId: firstSet(...valuesOf(shown, 'post_id'), ...valuesOf(content, 'post_id', 'id')) ?? '',
    ...content && { card: content },
  }
}

function kindOf(snapshot?: Fields, card?: Fields): SupplyQuoteKind | '' {
  const kind = firstNonEmptyText(...valuesOf(snapshot, 'post_type'), ...valuesOf(card, 'post_type')).toLowerCase()
  if (Object.hasOwn(labels, kind)) return kind as SupplyQuoteKind
  return messageTypes[Number(firstSet(...valuesOf(snapshot, 'msn_type', 'type')))] ?? ''
}

function summaryRows(rows: unknown[] = []) {
  return rows.filter(isRecord).flatMap((row) => {
    const label = firstNonEmptyText(row.label, row.name, row.title, row.key).replace(/型号\s*[/或]\s*描述/, '型号')
    const text = firstNonEmptyText(row.value, row.text, row.content)
    const isCondition = isSupplyConditionDisplayLabel(label)
    const value = isCondition ? normalizeSupplyConditionDisplay(text) : text
    return value || (label && !isCondition) ? [{ label, value }] : []
  })
}
