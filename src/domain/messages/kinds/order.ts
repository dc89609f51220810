/*
 * Describes order and refund messages, whose content is an id.
 */
import { defineKind } from '../kind'

declare module '../kind' {
  interface MessageKinds {
    order: NoData
  }
}

export default defineKind<'order'>({
  previewTexts: { 5: '[订单]', 6: '[退款单]' },
  // Type 6 with id 88 gives 退款单 88.
  formatContent: (type, id) => `${type === 5 ? '订单' : '退款单'} ${id}`,
  canCopy: true,
  canWithdraw: true,
})
