import type { RefundOrderDetail, RefundState } from '@/api/refunds'

const statusLabels: Record<RefundState, string> = {
  '-2': '已取消',
  '-1': '退款失败',
  0: '审核中',
  1: '待退货',
  2: '待商家收货',
  3: '退款成功',
}

/** Status of a refund in a list. */
export const getRefundStatusLabel = ({ status }: RefundOrderDetail) => statusLabels[status]

/** Title of the refund's own page. */
export function getRefundTitle({ status, refund_price }: RefundOrderDetail) {
  const titles: Partial<Record<RefundState, string>> = {
    '-2': '已取消退货申请',
    1: '请退货并填写物流信息',
    2: '请等待商家收货并退款',
    3: `退款成功，金额 ¥${refund_price}`,
  }
  return titles[status] ?? statusLabels[status]
}
