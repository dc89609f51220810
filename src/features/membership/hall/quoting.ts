import { createOrderHallQuoteApi } from '@/api/hall'
import { getGroupSupplyQuoteUserList } from '@/api/supply'
import type { QuickQuoteForm } from '@/domain/cards/quotes'
import { asSent } from '@/session/change'
import { createOperation } from '@/session/operation'
import { useAppStore } from '@/session/store'

/**
 * A quote on an inquiry in the order hall. Non-members can't read its quotes, so a lost response is looked up in the
 * recent quotes of the user's homepage.
 */
export const quoting = createOperation('hall_quote', {
  send: async (quote: QuickQuoteForm & { card_id: number }, id) => Boolean(await createOrderHallQuoteApi(quote, id)),
  async find({ card_id, price, quantity }, isNew) {
    const { data: { list } } = await getGroupSupplyQuoteUserList({ uid: useAppStore().uid!, page: 1, limit: 20 })
    // A changed quote may keep its id.
    const found = list.filter(quote => isNew(`${quote.id} ${quote.price} ${quote.quantity}`) && Number(quote.price) === Number(price))
    if (found.some(quote => quote.card_id === undefined)) throw new Error('the same price may be for another inquiry')
    return found.some(quote => quote.card_id === card_id && asSent(quote, { quantity })) || undefined
  },
  about: ({ card_id }) => card_id,
  among: () => '',
  wish: ({ price }) => `报价¥${price}`,
})
