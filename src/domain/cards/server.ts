import { getGroupSupplyDetail, getGroupSupplyQuoteList, getGroupSupplyV2EntryDetail, getGroupSupplyV2QuoteList } from '@/api/supply'
import type { SupplyCardChange } from '@/api/supply'
import { emitAppEvent } from '@/platform/events'
import { useAppStore } from '@/session/store'
import type { Viewer } from './actions'
import { isUpToDate, readCard } from './card'
import type { SupplyCard } from './card'
import { readQuote } from './quotes'

/**
 * Somebody's change of a card comes as a frame, one's own as the server's answer. Either way every open room and list
 * hears of it, and nothing that is older than what they show counts.
 */
export function announceCard({ groupId, logId }: SupplyCard, { group_id = groupId, log_id = logId, card }: SupplyCardChange) {
  if (card) emitAppEvent('supply_card_v2_update', { group_id, log_id, card })
}

/** The card as the server has it now, with all of its fields. Fails when the card has changed again meanwhile. */
export async function fetchCard(card: SupplyCard): Promise<SupplyCard> {
  const { isLive, entryId, cardId, groupId, kind, payload, isUnchecked } = card
  if (!isLive) {
    if (cardId === '') return card
    const { data } = await getGroupSupplyDetail({ id: cardId, group_id: groupId || undefined, post_type: kind === 'other' ? undefined : kind })
    // Of what only a link has told nothing stays beside the answer.
    const known = isUnchecked ? { msn_type: payload.msn_type, post_type: kind, post_id: cardId, group_id: groupId } : payload
    return readCard({ ...known, ...data })
  }
  if (entryId === '') return card
  const { data } = await getGroupSupplyV2EntryDetail(entryId)
  const fetched = readCard({ ...payload, ...data })
  if (fetched.revision > card.revision) announceCard(card, { card: fetched.payload })
  if (!isUpToDate(fetched, card)) throw new Error('卡片已更新，请重新操作')
  return fetched
}

/** An inquiry as far as its quotes need to know it. */
export type Quoted = Pick<SupplyCard, 'isLive' | 'entryId' | 'cardId' | 'quoteCount' | 'revision'>

/** A page of them. The server tells others' only to who has asked for them. */
export async function fetchQuotes({ isLive, entryId, cardId }: Pick<Quoted, 'isLive' | 'entryId' | 'cardId'>, page: number, limit: number) {
  if ((isLive ? entryId : cardId) === '') return { list: [] }
  const { data } = await (isLive ? getGroupSupplyV2QuoteList({ entry_id: entryId, page, limit }) : getGroupSupplyQuoteList({ post_id: cardId, page, limit }))
  const { uid, user } = useAppStore()
  const me = { ids: [uid, user.uid, user.uuid], names: [user.nickname, user.real_name] }
  return { list: data.list.map((quote, place) => readQuote(quote, (page - 1) * limit + place, me)), count: data.count }
}

export const getViewer = (): Viewer => ({ id: useAppStore().uid ?? '' })
