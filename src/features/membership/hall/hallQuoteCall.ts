import { createOrderHallQuoteApi } from '@/api/hall'
import { getGroupSupplyQuoteUserList } from '@/api/supply'
import type { QuickQuoteForm } from '@/domain/cards/quotes'
import { createIdempotentCall } from '@/session/createIdempotentCall'
import { ifMatches } from '@/session/lostReply'
import { useAppStore } from '@/session/store'

const fetchOwnQuotes = async () =>
  (await getGroupSupplyQuoteUserList({ uid: useAppStore().uid!, page: 1, limit: 20 })).data.list

/** Identifies a version of a quote: a changed quote may keep its id. Missing without an id. */
const getQuoteState = ({ id, price, quantity }: Awaited<ReturnType<typeof fetchOwnQuotes>>[number]) =>
  id && `${id} ${price} ${quantity}`

/**
 * Sends a quote on an inquiry in the order hall. After a lost reply, looks for it in the recent quotes of the user's
 * homepage, because non-members can't read the quotes of the inquiry.
 */
export const hallQuoteCall = createIdempotentCall('hall_quote', {
  send: async (quote: QuickQuoteForm & { card_id: number }, idempotencyKey) =>
    Boolean(await createOrderHallQuoteApi(quote, idempotencyKey)),
  existingIds: async () => (await fetchOwnQuotes()).map(getQuoteState),
  async find({ card_id, price, quantity }, isNew) {
    const newQuotes = (await fetchOwnQuotes()).filter(
      quote => Number(quote.price) === Number(price) && isNew(getQuoteState(quote)),
    )
    if (newQuotes.some(quote => quote.card_id === undefined))
      throw new Error('The new quote with this price may be for another inquiry')
    return newQuotes.some(quote => quote.card_id === card_id && ifMatches(quote, { quantity })) || undefined
  },
  scope: ({ card_id }) => card_id,
  mayArriveTwice: true, // it has a key
  askBeforeRepeating: ({ price }) => `报价¥${price}`,
})
