import type { MessageRecord } from '@/api/chats'
import { defineKind } from '../kind'

declare module '../kind' {
  interface MessageKinds {
    /**
     * A second-hand offer, or a wish to buy something. The data is the whole message; the listing is in its content.
     */
    listing: MessageRecord
  }
}

export default defineKind<'listing'>({
  previewTexts: { 9: '[发布商品]', 10: '[发布求购]' }, // by message type
  read: source => source,
  body: () => import('../bodies/ListingBody.vue'),
  canWithdraw: true,
})
