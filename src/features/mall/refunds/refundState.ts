/*
 * Turns a refund's status into Chinese text. Lists use the fixed label for the status, while the
 * refund's own page prefers a longer title that says what to do next or how much was refunded.
 */
import type { RefundOrderDetail, RefundState } from '@/api/refunds'

/** The values of a refund's `status`. */
export const refundStates = {
  cancelled: -2,
  refused: -1,
  underReview: 0,
  toSendBack: 1,
  sentBack: 2,
  refunded: 3,
} as const satisfies Record<string, RefundState>

/**
 * The `Record` type makes a status without a label a compile error.
 */
const statusLabels: Record<RefundState, string> = {
  [refundStates.cancelled]: '已取消',
  [refundStates.refused]: '退款失败',
  [refundStates.underReview]: '审核中',
  [refundStates.toSendBack]: '待退货',
  [refundStates.sentBack]: '待商家收货',
  [refundStates.refunded]: '退款成功',
}

/** Status of a refund in a list. */
export const getRefundStatusLabel = ({ status }: RefundOrderDetail) => statusLabels[status]

/** Title of the refund's own page. */
export function getRefundTitle({ status, refund_price }: RefundOrderDetail) {
  // Built on each call, because one title contains the refund's price.
  const titles: Partial<Record<RefundState, string>> = {
    [refundStates.cancelled]: '已取消退货申请',
    [refundStates.toSendBack]: '请退货并填写物流信息',
    [refundStates.sentBack]: '请等待商家收货并退款',
    [refundStates.refunded]: `退款成功，金额 ¥${refund_price}`,
  }
  // Status 0 has no title above, so it gives 审核中.
  return titles[status] ?? statusLabels[status]
}
