import { shareMarketProductQuote } from '@/api/market'
import { fetchOwnMessages } from '@/domain/messages/ownMessages'
import { createIdempotentCall } from '@/session/createIdempotentCall'

export const getQuoteMessageScope = ({ quote_id, group_id }: { quote_id: string; group_id: number }) =>
  `${group_id} ${quote_id}`

/**
 * Sends a quote to a group. The server creates the message, which contains the product's name. `words` are this name
 * and the price, which the server may round in another way.
 */
export const quoteMessageCall = createIdempotentCall('market_quote_message', {
  send: async ({ quote_id, group_id }: { quote_id: string; group_id: number; words: string[] }) =>
    Boolean(await shareMarketProductQuote(quote_id, { group_id })), // true, like the result of `find`
  existingIds: async ({ group_id }) => (await fetchOwnMessages(group_id)).map(({ log_id }) => log_id),
  async find({ group_id, words: [title = ''] }, isNew) {
    const messages = await fetchOwnMessages(group_id)
    return messages.some(({ log_id, msn }) => isNew(log_id) && String(msn).includes(title)) || undefined
  },
  scope: getQuoteMessageScope,
  resultPage: '群聊',
  askBeforeRepeating: ({ words: [title, price] }) => `发送“${title}”的报价¥${price}`,
})
