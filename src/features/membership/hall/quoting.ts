import { createOrderHallQuoteApi } from '@/api/hall'
import { getGroupSupplyQuoteUserList } from '@/api/supply'
import type { QuickQuoteForm } from '@/domain/cards/quotes'
import { createOperation } from '@/session/operation'
import { useAppStore } from '@/session/store'
import { readTime } from '@/ui/formatTime'

/** A price for an inquiry of the order hall. Who is no member doesn't see its quotes, but everybody sees what somebody has quoted lately. */
export const quoting = createOperation('hall_quote', {
  send: async (quote: QuickQuoteForm & { card_id: number }, id) => Boolean(await createOrderHallQuoteApi(quote, id)),
  async find({ price }, since) {
    const { data: { list } } = await getGroupSupplyQuoteUserList({ uid: useAppStore().uid!, page: 1, limit: 20 })
    return list.some(quote => Number(quote.price) === Number(price) && readTime(quote.created_at)!.getTime() >= since) || undefined
  },
  about: ({ card_id }) => card_id,
  another: ({ price }) => `刚才的报价¥${price}已经提交，还要再报一次吗？`,
})
