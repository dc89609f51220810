import type { QuoteConflict, SupplyEditReply } from '@/api/supply'
import { findChanges } from '@/domain/cards/bodies'
import type { CardForm } from '@/domain/cards/form'
import { getErrorMessage } from '@/session/errors'
import { entriesOf } from './managed'
import type { ManagedCard } from './managed'

/** What is over by now is left out without a word. */
export const chosenEntries = (card: ManagedCard, ids: readonly number[]) => entriesOf(card, 'effective')
  .filter(({ id }) => ids.includes(id))
  .map(({ id, revision }) => ({ entry_id: id, entry_revision: revision }))

export const buildCloseBody = (card: ManagedCard, ids: readonly number[]) => ({ card_id: card.id, entries: chosenEntries(card, ids) })

/** Only what is new goes out; nothing for a form that says the same as before. */
export function buildBatchEditBody(card: ManagedCard, ids: readonly number[], before: CardForm, after: CardForm) {
  const { service_flags, ...changes } = findChanges(card.kind, before, after)
  if (!service_flags && !Object.keys(changes).length) return undefined
  return {
    ...buildCloseBody(card, ids),
    ...changes,
    ...Array.isArray(service_flags) && { service_flags: service_flags.join('、') },
  }
}

/** The messages that have quotes already. Some servers only name them: then what is known of the card tells the rest. */
export const findConflicts = ({ groups }: ManagedCard, { conflicts = [], quoted_entry_ids = [] }: SupplyEditReply): QuoteConflict[] => conflicts.length
  ? conflicts
  : groups.flatMap(({ id: group_id, entries }) => entries
      .filter(({ id }) => quoted_entry_ids.some(quoted => Number(quoted) === id))
      .map(({ id: entry_id, quoteCount: quote_count }) => ({ entry_id, group_id, quote_count })))

/** Another phone of the person's has been quicker, or the time is up: the same once more would be refused again. */
export const isTooLate = (error: unknown) => /revision|版本|已更新|状态变化|刷新|已关闭|已失效|已过期|已结束/.test(getErrorMessage(error, ''))
