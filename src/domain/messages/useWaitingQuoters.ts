import { computed, watch } from 'vue'
import { getGroupSupplyQuoteList } from '@/api/supply'
import { kindOfOlderMessage } from '@/domain/cards/kinds'
import { readOlderPayload } from '@/domain/cards/layers'
import { firstNonEmptyText } from '@/domain/fields'
import { usePage } from '@/platform/pages'
import type { ChatSessionRow } from './conversationRow'
import { readPrivateOffers, writePrivateOffers } from './privateOffers'

const fetchQuote = async (post_id: string) => (await getGroupSupplyQuoteList({ post_id, page: 1, limit: 1 })).data.list[0]

/** Snapshots don't tell who has quoted. */
async function findQuoter(post_id: string) {
  try {
    const quote = await fetchQuote(post_id)
    const { quoters, ...rest } = readPrivateOffers()
    if (post_id in quoters) writePrivateOffers({ ...rest, quoters: { ...quoters, [post_id]: String(quote?.quote_uid ?? '') } })
  } catch (error) {
    console.info('[messages] who has quoted is asked again later', error)
  }
}

/** Of several quotes that came while the app was closed, the snapshot names only the last one. Looks for the others where an inquiry is a chat's last message. */
async function findMissed(since: number, rows: readonly ChatSessionRow[]) {
  const inquiries = rows
    .filter(({ chat, lastMessage }) => chat?.kind === 'private' && kindOfOlderMessage(lastMessage.msn_type) === 'inquiry')
    .map(({ lastMessage }) => firstNonEmptyText(readOlderPayload(lastMessage).post_id))
    .filter(Boolean)
  try {
    const quotes = await Promise.all(inquiries.map(fetchQuote))
    const found = quotes.flatMap((quote, place) => quote && !quote.is_mine && quote.created_at > since ? [[inquiries[place]!, String(quote.quote_uid)]] : [])
    const { quoters, ...rest } = readPrivateOffers()
    writePrivateOffers({ ...rest, missedSince: undefined, quoters: { ...quoters, ...Object.fromEntries(found) as Record<string, string> } })
  } catch (error) {
    console.info('[messages] missed quotes are looked for later', error)
  }
}

/** The people whose private chats have an offer that nobody has looked at, by `uid`. */
export function useWaitingQuoters(rows: () => readonly ChatSessionRow[] = () => []) {
  const { visible } = usePage()
  watch([() => readPrivateOffers().missedSince, visible, () => rows().length > 0], ([since, isVisible, isLoaded]) => {
    if (since !== undefined && isVisible && isLoaded) void findMissed(since, rows())
  }, { immediate: true })
  const unknown = computed(() => Object.entries(readPrivateOffers().quoters).flatMap(([postId, quoter]) => quoter ? [] : postId).join())
  watch([unknown, visible], ([ids, isVisible]) => { if (ids && isVisible) ids.split(',').forEach(findQuoter) }, { immediate: true })
  return computed(() => new Set(Object.values(readPrivateOffers().quoters).filter(Boolean)))
}

/** Without a `uid` all of them. */
export function forgetPrivateOffers(uid?: string) {
  const { quoters, ...rest } = readPrivateOffers()
  writePrivateOffers({ ...rest, quoters: Object.fromEntries(Object.entries(quoters).filter(([, quoter]) => uid !== undefined && quoter !== uid)) })
}
