import type { MessageRecord } from '@/api/chats'
import { defineKind } from '../kind'

declare module '../kind' {
  interface MessageKinds {
    /** Something from the mall: the message itself, which names it by its id and may say more. */
    goods: MessageRecord
  }
}

export default defineKind<'goods'>({
  types: { 4: '[商品]', 7: '[预售商品]', 8: '[拼团商品]' },
  read: source => source,
  body: () => import('../bodies/GoodsBody.vue'),
  canWithdraw: true,
})
