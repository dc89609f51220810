import {
  getGroupSupplyDetail,
  getGroupSupplyQuoteList,
  getGroupSupplyV2EntryDetail,
  getGroupSupplyV2QuoteList,
} from '@/api/supply'
import type { SupplyCardChange } from '@/api/supply'
import { emitAppEvent } from '@/platform/events'
import { useAppStore } from '@/session/store'
import type { Viewer } from './actions'
import { isUpToDate, readCard } from './card'
import type { SupplyCard } from './card'
import { readQuote } from './quotes'

/**
 * Announces a changed card to all open rooms and lists, which ignore older revisions. Other users' changes arrive as
 * frames, the user's own in the reply.
 */
export function announceCard(
  { groupId, logId }: SupplyCard,
  { group_id = groupId, log_id = logId, card }: SupplyCardChange,
) {
  if (card) emitAppEvent('supply_card_v2_update', { group_id, log_id, card })
}

/**
 * Loads the card's current state with all of its fields. Throws when the reply is older than the given card, or about
 * another one.
 */
export async function fetchCard(card: SupplyCard): Promise<SupplyCard> {
  if (card.isLegacy) return fetchLegacyCard(card)
  if (card.entryId === '') return card
  const { data } = await getGroupSupplyV2EntryDetail(card.entryId)
  const fetched = readCard({ ...card.payload, ...data })
  if (fetched.revision > card.revision) announceCard(card, { card: fetched.payload })
  if (!isUpToDate(fetched, card)) throw new Error('卡片已更新，请重新操作')
  return fetched
}

async function fetchLegacyCard(card: SupplyCard) {
  const { cardId, groupId, kind, payload, isUnchecked } = card
  if (cardId === '') return card
  const { data } = await getGroupSupplyDetail({
    id: cardId,
    group_id: groupId || undefined,
    post_type: kind === 'other' ? undefined : kind,
  })
  // From a link, only the type and the ids are used, because its content is unverified.
  const baseFields = isUnchecked
    ? { msn_type: payload.msn_type, post_type: kind, post_id: cardId, group_id: groupId }
    : payload
  return readCard({ ...baseFields, ...data })
}

/** The fields of an inquiry that its quotes depend on. */
export type QuotedInquiry = Pick<SupplyCard, 'isLegacy' | 'entryId' | 'cardId' | 'quoteCount' | 'revision'>

/** Loads a page of quotes. The server returns other users' quotes only to the owner. */
export async function fetchQuotes(
  { isLegacy, entryId, cardId }: Pick<QuotedInquiry, 'isLegacy' | 'entryId' | 'cardId'>,
  page: number,
  limit: number,
) {
  if ((isLegacy ? cardId : entryId) === '') return { list: [] }
  const { data } = await (isLegacy
    ? getGroupSupplyQuoteList({ post_id: cardId, page, limit })
    : getGroupSupplyV2QuoteList({ entry_id: entryId, page, limit }))
  const { uid, user } = useAppStore()
  // Names identify the user's own quotes only where the server sends no user id.
  const me = { ids: [uid, user.uid, user.uuid], names: [user.nickname, user.real_name] }
  const firstIndex = (page - 1) * limit // a quote without an id is identified by its position
  return { list: data.list.map((quote, index) => readQuote(quote, firstIndex + index, me)), count: data.count }
}

export const getViewer = (): Viewer => ({ id: useAppStore().uid ?? '' })
