import type { Id } from '@/api/parameters'
import { createGroupSupplyQuote, createGroupSupplyV2Quote, getGroupSupplyQuoteList, getGroupSupplyV2QuoteList } from '@/api/supply'
import type { QuickQuoteForm } from '@/domain/cards/quotes'
import { createOperation } from '@/session/operation'
import { readTime } from '@/ui/formatTime'

/** A price for an inquiry, which is named as the server wants it: by its entry, or by the number of an older one. */
type Quote = QuickQuoteForm & ({ entry_id: Id, expected_card_id: Id } | { post_id: Id })

export const quoting = createOperation('card_quote', {
  send: async (quote: Quote, id) => Boolean(await ('post_id' in quote ? createGroupSupplyQuote(quote) : createGroupSupplyV2Quote(quote, id))),
  async find(quote, since) {
    const page = { page: 1, limit: 100 }
    const { data: { list } } = await ('post_id' in quote ? getGroupSupplyQuoteList({ post_id: quote.post_id, ...page }) : getGroupSupplyV2QuoteList({ entry_id: quote.entry_id, ...page }))
    return list.some(({ is_mine, price, quantity, exchange_time, remark, created_at }) => is_mine === 1
      && Number(price) === Number(quote.price) && Number(quantity) === Number(quote.quantity) && exchange_time === quote.exchange_time && (remark || '') === quote.remark
      && readTime(created_at)!.getTime() >= since) || undefined
  },
  about: quote => 'post_id' in quote ? quote.post_id : quote.entry_id,
  where: '需求详情',
  another: ({ price }) => `刚才的报价¥${price}已经提交，还要再报一次吗？`,
})
