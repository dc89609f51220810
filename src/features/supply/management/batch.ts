import type { QuoteConflict, SupplyCardContent, SupplyEditReply } from '@/api/supply'
import { buildCopyContent, getDifferentContent } from '@/domain/cards/bodies'
import { toForm } from '@/domain/cards/form'
import type { CardForm } from '@/domain/cards/form'
import { kinds } from '@/domain/cards/kinds'
import type { FactName } from '@/domain/cards/kinds'
import { findMainEntry, getEntries } from './managedCard'
import type { ManagedCard } from './managedCard'

/** The selected messages (the card's entries), without those that have been closed or have expired meanwhile. */
const getSelectedEntries = (card: ManagedCard, ids: readonly number[]) =>
  getEntries(card, 'effective').filter(({ id }) => ids.includes(id))

export const buildSelectedEntries = (card: ManagedCard, ids: readonly number[]) =>
  getSelectedEntries(card, ids).map(({ id, revision }) => ({ entry_id: id, entry_revision: revision }))

export const buildSelectionBody = (card: ManagedCard, ids: readonly number[]) => ({
  card_id: card.id,
  entries: buildSelectedEntries(card, ids),
})

/** How long the form suggests to keep cards online that have no end date. */
const DEFAULT_VALIDITY_DAYS = 7

export const areContentsLoaded = (card: ManagedCard, ids: readonly number[]) =>
  getSelectedEntries(card, ids).every(({ content }) => content)

/** The message that the form shows. The others get the same content. */
const getFormSource = (card: ManagedCard, ids: readonly number[]) => findMainEntry(card, ids)?.content ?? card.content

export const toBatchForm = (card: ManagedCard, ids: readonly number[]) =>
  toForm(getFormSource(card, ids), DEFAULT_VALIDITY_DAYS)

/** The fields of `content` that at least one of the selected messages has otherwise. */
const getOutdatedContent = (card: ManagedCard, ids: readonly number[], content: Partial<SupplyCardContent>) =>
  Object.assign(
    {},
    ...getSelectedEntries(card, ids).map(entry =>
      getDifferentContent(entry.content ?? card.content, content, DEFAULT_VALIDITY_DAYS),
    ),
  ) as Partial<SupplyCardContent>

/** The label of each field in the form. Undefined if the form of this kind doesn't have it. */
const getFieldLabels = ({
  origin,
  price,
  invoice,
  delivery,
  condition,
  services,
}: Partial<Record<FactName, string>>): Record<keyof SupplyCardContent, string | undefined> => ({
  description: '描述',
  quantity: '数量',
  valid_days: '有效期',
  source_place: origin,
  price,
  tax_type: price, // the form has both in one row
  invoice_type: invoice,
  delivery_type: delivery,
  condition_type: condition,
  service_flags: services,
})

/** Labels of the fields in which the selected messages differ: 价格、数量. Saving the form makes them equal. */
export function describeDifferences(card: ManagedCard, ids: readonly number[]) {
  const form = toBatchForm(card, ids)
  const fields = Object.keys(
    getOutdatedContent(card, ids, buildCopyContent(getFormSource(card, ids), form, form)),
  ) as (keyof SupplyCardContent)[]
  const labels = getFieldLabels(kinds[card.kind].labels)
  return [...new Set(fields.map(name => labels[name]))].join('、')
}

/**
 * Contains the fields that at least one of the selected messages has otherwise than the form. Undefined without any.
 */
export function buildBatchEditBody(card: ManagedCard, ids: readonly number[], before: CardForm, after: CardForm) {
  const { service_flags, ...changes } = getOutdatedContent(
    card,
    ids,
    buildCopyContent(getFormSource(card, ids), before, after),
  )
  if (!service_flags && !Object.keys(changes).length) return undefined
  return {
    ...buildSelectionBody(card, ids),
    ...changes,
    ...(Array.isArray(service_flags) && { service_flags: service_flags.join('、') }), // a list, if it has changed; for several messages, the server expects one text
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
