import { createOrderHallQuoteApi } from '@/api/hall'
import { getGroupSupplyQuoteUserList } from '@/api/supply'
import type { QuickQuoteForm } from '@/domain/cards/quotes'
import { createIdempotentCall } from '@/session/createIdempotentCall'
import { useAppStore } from '@/session/store'
import { ifMatches } from '@/session/withReadBack'

const fetchOwnQuotes = async () => (await getGroupSupplyQuoteUserList({ uid: useAppStore().uid!, page: 1, limit: 20 })).data.list

/** A changed quote may keep its id. */
const stateOf = ({ id, price, quantity }: Awaited<ReturnType<typeof fetchOwnQuotes>>[number]) => `${id} ${price} ${quantity}`

/**
 * A quote on an inquiry in the order hall. Non-members can't read its quotes, so a lost response is looked up in the
 * recent quotes of the user's homepage.
 */
export const hallQuoteCall = createIdempotentCall('hall_quote', {
  send: async (quote: QuickQuoteForm & { card_id: number }, id) => Boolean(await createOrderHallQuoteApi(quote, id)),
  existingIds: async () => (await fetchOwnQuotes()).map(stateOf),
  async find({ card_id, price, quantity }, isNew) {
    const found = (await fetchOwnQuotes()).filter(quote => isNew(stateOf(quote)) && Number(quote.price) === Number(price))
    if (found.some(quote => quote.card_id === undefined)) throw new Error('the same price may be for another inquiry')
    return found.some(quote => quote.card_id === card_id && ifMatches(quote, { quantity })) || undefined
  },
  scope: ({ card_id }) => card_id,
  idsScope: () => '',
  confirmRepeat: ({ price }) => `报价¥${price}`,
})
