import {
  closeGroupSupplyV2,
  closeUserSupplyV2EntriesBatch,
  editGroupSupplyV2,
  editUserSupplyV2EntriesBatch,
  getGroupSupplyV2EntryDetail,
  readEditRefusal,
} from '@/api/supply'
import type { SupplyCardEdit, SupplyEditReply } from '@/api/supply'
import { createIdempotentCall } from '@/session/createIdempotentCall'
import { matchesBody } from './bodies'
import { readCard } from './card'
import type { AnyKind } from './kinds'
import { fetchOwnCards, fetchOwnEntryIds, hasNewEntry } from './ownCards'

const calls = {
  edit: editGroupSupplyV2,
  close: closeGroupSupplyV2,
  // These two change a card's entries in several groups.
  editAll: editUserSupplyV2EntriesBatch,
  closeAll: closeUserSupplyV2EntriesBatch,
}

interface Change {
  call: keyof typeof calls
  body: SupplyCardEdit
  /** The entries to change, with the revisions that the user has seen. */
  entries: { entry_id: string | number; entry_revision: number }[]
}

/** Whether the server changed nothing because the card has new quotes. The owner has to decide then. */
export const hasQuoteConflict = ({ quoted_entry_ids, conflicts }: SupplyEditReply) =>
  Boolean(quoted_entry_ids?.length || conflicts?.length)

/** Changes or closes own cards. Returns their new state. */
export const cardChangeCall = createIdempotentCall('card_change', {
  async send({ call, body }: Change, idempotencyKey): Promise<SupplyEditReply> {
    try {
      const { data } = await calls[call](body, idempotencyKey)
      return (data as SupplyEditReply | undefined) ?? {} // some replies have no data
    } catch (error) {
      // New quotes are a result, not a failure, unless the owner has already decided what to do with quoted entries.
      const refusal = readEditRefusal(error)
      if (body.quote_conflict_mode || !refusal || !hasQuoteConflict(refusal)) throw error
      return refusal
    }
  },
  async find({ call, body, entries }) {
    const cards = await Promise.all(
      entries.map(async ({ entry_id }) => readCard((await getGroupSupplyV2EntryDetail(entry_id)).data)),
    )
    const isClosing = call === 'close' || call === 'closeAll'
    const isDone = cards.every((card, index) => {
      // With `quote_conflict_mode`, an edit also closes cards that have quotes.
      if (card.status === 'closed') return isClosing || body.quote_conflict_mode
      return !isClosing && card.revision > entries[index]!.entry_revision && matchesBody(card, body)
    })
    return isDone ? { card: cards[0]!.payload } : undefined
  },
  scope: JSON.stringify, // different changes don't wait for one another
  mayArriveTwice: true,
  resultPage: '发布管理',
})

/** For a card that has quotes: closes it, and publishes the changed card as a new one. */
export const repostCall = createIdempotentCall('card_repost', {
  async send({ body }: { kind: AnyKind; body: SupplyCardEdit }, idempotencyKey) {
    await editUserSupplyV2EntriesBatch({ ...body, quote_conflict_mode: 'repost' }, idempotencyKey)
    return true
  },
  existingIds: ({ kind }) => fetchOwnEntryIds(kind),
  async find({ kind, body }, isNew) {
    const newCards = (await fetchOwnCards(kind)).filter(({ groups }) => hasNewEntry(groups, isNew))
    // Undefined: not done.
    return newCards.some(({ card_payload }) => matchesBody(readCard(card_payload), body)) || undefined
  },
  scope: ({ body }) => String(body.card_id),
  mayArriveTwice: true,
  action: () => '重新发布修改后的消息',
  resultPage: '发布管理',
})
