import type { MessageRecord } from '@/api/chats'
import { defineKind } from '../kind'

declare module '../kind' {
  interface MessageKinds {
    /** A second-hand offer or wish. The data is the whole message; the card is in its content. */
    listing: MessageRecord
  }
}

export default defineKind<'listing'>({
  types: { 9: '[发布商品]', 10: '[发布求购]' },
  read: source => source,
  body: () => import('../bodies/ListingBody.vue'),
  canWithdraw: true,
})
