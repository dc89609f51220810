import type { Id } from '@/api/parameters'
import {
  createGroupSupplyQuote,
  createGroupSupplyV2Quote,
  getGroupSupplyQuoteList,
  getGroupSupplyV2QuoteList,
} from '@/api/supply'
import type { QuickQuoteForm } from '@/domain/cards/quotes'
import { createIdempotentCall } from '@/session/createIdempotentCall'
import { ifMatches } from '@/session/lostReply'

/** A quote on an inquiry. Legacy inquiries have a `post_id` instead of an entry. */
type Quote = QuickQuoteForm & ({ entry_id: Id; expected_card_id: Id } | { post_id: Id })

export const cardQuoteCall = createIdempotentCall('card_quote', {
  async send(quote: Quote, idempotencyKey) {
    await ('post_id' in quote ? createGroupSupplyQuote(quote) : createGroupSupplyV2Quote(quote, idempotencyKey))
    return true
  },
  /** A new quote replaces the user's previous one, so only the newest has to match. */
  async find({ price, quantity, exchange_time, remark, ...quote }) {
    const page = { page: 1, limit: 100 }
    const { data } = await ('post_id' in quote
      ? getGroupSupplyQuoteList({ post_id: quote.post_id, ...page })
      : getGroupSupplyV2QuoteList({ entry_id: quote.entry_id, ...page }))
    const ownQuotes = data.list.filter(({ is_mine }) => is_mine === 1)
    const [newestOwnQuote] = ownQuotes.sort((one, other) => Number(other.id) - Number(one.id))
    const isFound = newestOwnQuote && ifMatches(newestOwnQuote, { price, quantity, exchange_time, remark })
    return isFound ? true : undefined
  },
  scope: quote => ('post_id' in quote ? quote.post_id : quote.entry_id),
  mayArriveTwice: true, // the same quote replaces itself
  resultPage: '需求详情',
  askBeforeRepeating: ({ price }) => `报价¥${price}`,
})
