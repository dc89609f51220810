import type { QuoteConflict, SupplyCardContent, SupplyEditReply } from '@/api/supply'
import { buildCopyContent, getDifferentContent } from '@/domain/cards/bodies'
import { toForm } from '@/domain/cards/form'
import type { CardForm } from '@/domain/cards/form'
import { kinds } from '@/domain/cards/kinds'
import type { AnyKind, FactName } from '@/domain/cards/kinds'
import { findMainEntry, getEntries } from './managedCard'
import type { ManagedCard } from './managedCard'

/** How long the form suggests to keep cards online that have no end date. */
const DEFAULT_VALIDITY_DAYS = 7

/** The selected messages (the card's entries), without those that have been closed or have expired meanwhile. */
const getSelectedEntries = (card: ManagedCard, ids: readonly number[]) =>
  getEntries(card, 'effective').filter(({ id }) => ids.includes(id))

export const areContentsLoaded = (card: ManagedCard, ids: readonly number[]) =>
  getSelectedEntries(card, ids).every(({ content }) => content)

export const buildSelectionBody = (card: ManagedCard, ids: readonly number[]) => ({
  card_id: card.id,
  entries: getSelectedEntries(card, ids).map(({ id, revision }) => ({ entry_id: id, entry_revision: revision })),
})

/** The content of the message that the form shows. */
const getFormSource = (card: ManagedCard, ids: readonly number[]) => findMainEntry(card, ids)?.content ?? card.content

export const toBatchForm = (card: ManagedCard, ids: readonly number[]) =>
  toForm(getFormSource(card, ids), DEFAULT_VALIDITY_DAYS)

/**
 * What saving the form changes: all selected messages get its content. Contains the fields that at least one of them has
 * otherwise, also if the user hasn't changed anything (`after` equals `before`).
 */
function getChanges(card: ManagedCard, ids: readonly number[], before: CardForm, after: CardForm) {
  const newContent = buildCopyContent(getFormSource(card, ids), before, after)
  const changesByEntry = getSelectedEntries(card, ids).map(({ content }) =>
    getDifferentContent(content ?? card.content, newContent, DEFAULT_VALIDITY_DAYS),
  )
  return Object.assign({}, ...changesByEntry) as Partial<SupplyCardContent>
}

/** The label of each field in the form. Undefined if the form of this kind doesn't have it. */
function getFieldLabels(kind: AnyKind): Record<keyof SupplyCardContent, string | undefined> {
  const labels: Partial<Record<FactName, string>> = kinds[kind].labels
  return {
    description: '描述',
    quantity: '数量',
    valid_days: '有效期',
    source_place: labels.origin,
    price: labels.price,
    tax_type: labels.price, // the form has both in one row
    invoice_type: labels.invoice,
    delivery_type: labels.delivery,
    condition_type: labels.condition,
    service_flags: labels.services,
  }
}

/** Labels of the fields in which the selected messages differ: 价格、数量. Saving the form makes them equal. */
export function describeDifferences(card: ManagedCard, ids: readonly number[]) {
  const form = toBatchForm(card, ids)
  const names = Object.keys(getChanges(card, ids, form, form)) as (keyof SupplyCardContent)[]
  const labels = getFieldLabels(card.kind)
  return [...new Set(names.map(name => labels[name]))].join('、')
}

/** Undefined if no message would change. */
export function buildBatchEditBody(card: ManagedCard, ids: readonly number[], before: CardForm, after: CardForm) {
  const changes = getChanges(card, ids, before, after)
  if (!Object.keys(changes).length) return undefined
  const { service_flags: services } = changes
  return {
    ...buildSelectionBody(card, ids),
    ...changes,
    // For several messages, the server expects one text instead of a list.
    ...(Array.isArray(services) && { service_flags: services.join('、') }),
  }
}

/** Messages that have quotes already. Some servers only return their ids, so the other fields come from the card. */
export function findConflicts(
  { groups }: ManagedCard,
  { conflicts = [], quoted_entry_ids = [] }: SupplyEditReply,
): QuoteConflict[] {
  if (conflicts.length) return conflicts
  return groups.flatMap(({ id: group_id, entries }) =>
    entries
      .filter(({ id }) => quoted_entry_ids.some(quotedId => Number(quotedId) === id))
      .map(({ id: entry_id, quoteCount: quote_count }) => ({ entry_id, group_id, quote_count })),
  )
}
