import { createPrivateSupplyInquiry, getChatRecord } from '@/api/chats'
import type { MessageRecord } from '@/api/chats'
import type { Fields, Id } from '@/api/parameters'
import { readCard } from '@/domain/cards/card'
import { matchesNewCard } from '@/domain/cards/publicationCall'
import type { NewCard } from '@/domain/cards/publicationCall'
import { createIdempotentCall } from '@/session/createIdempotentCall'
import { NO_MERCHANT } from '../chatConnection'

interface SentInquiry {
  successText?: string
  /** The message with the card in the chat. */
  message?: MessageRecord
}

const fetchLatest = async (uuid: Id) => (await getChatRecord(NO_MERCHANT, { uuid, page: 1, limit: 20 })).data.list

/** Sends an inquiry to a single user, whose id is `uuid`. */
export const privateInquiryCall = createIdempotentCall('private_inquiry', {
  async send({ uuid, body }: NewCard & { uuid: Id }): Promise<SentInquiry> {
    // `body` is made for groups. Private inquiries have fewer fields, some with other types, and no empty texts.
    const {
      group_id: _group,
      card_type: _type,
      product_status: _status,
      market_category_code,
      market_product_code,
      valid_days,
      ...texts
    } = body as Fields
    const { data, message } = await createPrivateSupplyInquiry({
      uuid,
      market_category_code: String(market_category_code ?? ''),
      market_product_code: String(market_product_code ?? ''),
      valid_days: Number(valid_days),
      ...Object.fromEntries(Object.entries(texts).filter(([, text]) => text)),
    })
    return { successText: message, message: data?.message }
  },
  existingIds: async ({ uuid }) => (await fetchLatest(uuid)).map(({ log_id }) => log_id),
  async find({ uuid, ...card }, isNew): Promise<SentInquiry | undefined> {
    // The `uuid` of a message in a private chat is its recipient. So the user's own messages have the other user's id.
    const message = (await fetchLatest(uuid)).find(
      source => isNew(source.log_id) && String(source.uuid) === String(uuid) && matchesNewCard(readCard(source), card),
    )
    return message && { message }
  },
  scope: ({ uuid, goods }) => `${uuid} ${goods}`, // as for cards in groups
  resultPage: '聊天记录',
  askBeforeRepeating: ({ goods }) => `发送询价“${goods}”`,
})
