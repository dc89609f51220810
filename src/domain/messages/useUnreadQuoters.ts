import { computed, watch } from 'vue'
import { getGroupSupplyQuoteList, readSupplyCard } from '@/api/supply'
import { findLegacyCardKind } from '@/domain/cards/kinds'
import { usePage } from '@/platform/pages'
import { useBackgroundLoad } from '@/screen/useBackgroundLoad'
import type { ChatSessionRow } from './conversationRow'
import { getStoredPrivateQuotes, storePrivateQuotes } from './privateQuotes'

/** The quote on an inquiry in a private chat. There is at most one, because only the other user can quote there. */
const fetchQuote = async (post_id: string) => (await getGroupSupplyQuoteList({ post_id, page: 1, limit: 1 })).data.list[0]

/** Loads who has quoted on an inquiry, because the server's snapshots of unread quotes don't say it. */
async function loadQuoter(post_id: string) {
  const quote = await fetchQuote(post_id)
  const { quoters, ...rest } = getStoredPrivateQuotes()
  // An inquiry has an entry in `quoters` only until the user has read its quote.
  if (post_id in quoters) storePrivateQuotes({ ...rest, quoters: { ...quoters, [post_id]: String(quote?.quote_uid ?? '') } })
}

/**
 * Finds private quotes that arrived while the app was closed, because the snapshot only contains the latest one. Checks the
 * private chats whose last message is an inquiry; there, inquiries are legacy cards. `since` is in seconds.
 */
async function loadMissedQuotes(since: number, rows: readonly ChatSessionRow[]) {
  const inquiryIds = rows
    .filter(({ chat, lastMessage }) => chat?.kind === 'private' && findLegacyCardKind(lastMessage.msn_type) === 'inquiry')
    .map(({ lastMessage }) => String(readSupplyCard(lastMessage).card_id ?? '')) // the `card_id` of a legacy card is its `post_id`
    .filter(Boolean)
  const quotes = await Promise.all(inquiryIds.map(fetchQuote))
  const { quoters, ...rest } = getStoredPrivateQuotes()
  const updatedQuoters = { ...quoters }
  for (const [index, quote] of quotes.entries()) {
    const isMissed = quote && !quote.is_mine && (quote.created_at ?? 0) > since
    if (isMissed) updatedQuoters[inquiryIds[index]!] = String(quote.quote_uid)
  }
  storePrivateQuotes({ ...rest, missedSince: undefined, quoters: updatedQuoters })
}

/** `uid`s of users whose private quotes haven't been read yet. Missed quotes are only looked for in the given `rows`. */
export function useUnreadQuoters(rows: () => readonly ChatSessionRow[] = () => []) {
  const { visible } = usePage()
  const loadMissed = useBackgroundLoad(async () => {
    const { missedSince } = getStoredPrivateQuotes()
    if (missedSince !== undefined && visible.value && rows().length) await loadMissedQuotes(missedSince, rows())
  })
  watch([() => getStoredPrivateQuotes().missedSince, visible, () => rows().length > 0], loadMissed, { immediate: true })
  /** Ids of inquiries with a quote whose sender isn't loaded yet. Joined to a text, so that the watcher only runs when the ids change. */
  const incompleteIds = computed(() => Object.entries(getStoredPrivateQuotes().quoters).flatMap(([postId, quoter]) => quoter ? [] : postId).join())
  const loadQuoters = useBackgroundLoad(async () => { if (incompleteIds.value && visible.value) await Promise.all(incompleteIds.value.split(',').map(loadQuoter)) })
  watch([incompleteIds, visible], loadQuoters, { immediate: true })
  return computed(() => new Set(Object.values(getStoredPrivateQuotes().quoters).filter(Boolean)))
}

/** Marks the private quotes of a user as read; without a `uid`, those of all users. */
export function clearPrivateQuotes(uid?: string) {
  const { quoters, ...rest } = getStoredPrivateQuotes()
  const unreadQuoters = Object.entries(quoters).filter(([, quoter]) => uid !== undefined && quoter !== uid)
  storePrivateQuotes({ ...rest, quoters: Object.fromEntries(unreadQuoters) })
}
