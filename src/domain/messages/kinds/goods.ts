import type { MessageRecord } from '@/api/chats'
import { defineKind } from '../kind'

declare module '../kind' {
  interface MessageKinds {
    /** A product from the mall. The data is the whole message, which has at least the product's id. */
    goods: MessageRecord
  }
}

export default defineKind<'goods'>({
  previewTexts: { 4: '[商品]', 7: '[预售商品]', 8: '[拼团商品]' },
  read: source => source,
  body: () => import('../bodies/GoodsBody.vue'),
  canWithdraw: true,
})
