import type { QuoteConflict, SupplyEditReply } from '@/api/supply'
import { getChangedContent } from '@/domain/cards/bodies'
import type { CardForm } from '@/domain/cards/form'
import { getErrorMessage } from '@/session/errors'
import { getEntries } from './managedCard'
import type { ManagedCard } from './managedCard'

/** The selected messages (the card's entries) for a request, without those that have been closed or have expired meanwhile. */
export const buildSelectedEntries = (card: ManagedCard, ids: readonly number[]) => getEntries(card, 'effective')
  .filter(({ id }) => ids.includes(id))
  .map(({ id, revision }) => ({ entry_id: id, entry_revision: revision }))

export const buildSelectionBody = (card: ManagedCard, ids: readonly number[]) => ({ card_id: card.id, entries: buildSelectedEntries(card, ids) })

/** Contains only the changed fields. Undefined without changes. */
export function buildBatchEditBody(card: ManagedCard, ids: readonly number[], before: CardForm, after: CardForm) {
  const { service_flags, ...changes } = getChangedContent(card.kind, before, after)
  if (!service_flags && !Object.keys(changes).length) return undefined
  return {
    ...buildSelectionBody(card, ids),
    ...changes,
    ...Array.isArray(service_flags) && { service_flags: service_flags.join('、') }, // a list, if it has changed; for several messages, the server expects one text
  }
}

/** Messages that have quotes already. Some servers only return their ids, so the other fields come from the card. */
export function findConflicts({ groups }: ManagedCard, { conflicts = [], quoted_entry_ids = [] }: SupplyEditReply): QuoteConflict[] {
  if (conflicts.length) return conflicts
  return groups.flatMap(({ id: group_id, entries }) => entries
    .filter(({ id }) => quoted_entry_ids.some(quotedId => Number(quotedId) === id))
    .map(({ id: entry_id, quoteCount: quote_count }) => ({ entry_id, group_id, quote_count })))
}

/** Whether the messages have changed or expired meanwhile, so that a retry would fail again. */
export const isStaleError = (error: unknown) => /revision|版本|已更新|状态变化|刷新|已关闭|已失效|已过期|已结束/.test(getErrorMessage(error, ''))
