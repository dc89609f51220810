import { computed, watch } from 'vue'
import { getGroupSupplyQuoteList, readSupplyCard } from '@/api/supply'
import { kindOfOlderMessage } from '@/domain/cards/kinds'
import { usePage } from '@/platform/pages'
import type { ChatSessionRow } from './conversationRow'
import { readPrivateOffers, writePrivateOffers } from './privateOffers'

const fetchQuote = async (post_id: string) => (await getGroupSupplyQuoteList({ post_id, page: 1, limit: 1 })).data.list[0]

/** Loads the sender of a quote, because snapshots don't include it. */
async function findQuoter(post_id: string) {
  try {
    const quote = await fetchQuote(post_id)
    const { quoters, ...rest } = readPrivateOffers()
    if (post_id in quoters) writePrivateOffers({ ...rest, quoters: { ...quoters, [post_id]: String(quote?.quote_uid ?? '') } })
  } catch (error) {
    console.info('[messages] who has quoted is asked again later', error)
  }
}

/**
 * Finds private quotes that arrived while the app was closed, because the snapshot only contains the latest one. Checks the
 * chats whose last message is an inquiry.
 */
async function findMissed(since: number, rows: readonly ChatSessionRow[]) {
  const inquiries = rows
    .filter(({ chat, lastMessage }) => chat?.kind === 'private' && kindOfOlderMessage(lastMessage.msn_type) === 'inquiry')
    .map(({ lastMessage }) => String(readSupplyCard({ ...lastMessage }).card_id ?? ''))
    .filter(Boolean)
  try {
    const quotes = await Promise.all(inquiries.map(fetchQuote))
    const found = quotes.flatMap((quote, index) => quote && !quote.is_mine && (quote.created_at ?? 0) > since ? [[inquiries[index]!, String(quote.quote_uid)]] : [])
    const { quoters, ...rest } = readPrivateOffers()
    writePrivateOffers({ ...rest, missedSince: undefined, quoters: { ...quoters, ...Object.fromEntries(found) as Record<string, string> } })
  } catch (error) {
    console.info('[messages] missed quotes are looked for later', error)
  }
}

/** `uid`s of users whose private quotes haven't been read yet. */
export function useWaitingQuoters(rows: () => readonly ChatSessionRow[] = () => []) {
  const { visible } = usePage()
  watch([() => readPrivateOffers().missedSince, visible, () => rows().length > 0], ([since, isVisible, isLoaded]) => {
    if (since !== undefined && isVisible && isLoaded) void findMissed(since, rows())
  }, { immediate: true })
  const unknown = computed(() => Object.entries(readPrivateOffers().quoters).flatMap(([postId, quoter]) => quoter ? [] : postId).join())
  watch([unknown, visible], ([ids, isVisible]) => { if (ids && isVisible) ids.split(',').forEach(findQuoter) }, { immediate: true })
  return computed(() => new Set(Object.values(readPrivateOffers().quoters).filter(Boolean)))
}

/** Without a `uid`, removes all of them. */
export function forgetPrivateOffers(uid?: string) {
  const { quoters, ...rest } = readPrivateOffers()
  writePrivateOffers({ ...rest, quoters: Object.fromEntries(Object.entries(quoters).filter(([, quoter]) => uid !== undefined && quoter !== uid)) })
}
