import type { MallOrderDetail } from '@/api/orders'
import { toCents } from '@/domain/money/amount'
import { getTimeZoneNote } from '@/ui/formatTime'
import { splitTime } from '@/ui/useClock'
import { countRefundingPieces, getReviewableLines, isFullyRefunding, isPaying, owesFinalPayment } from './orderState'

/** Explains the order's status to its buyer. `now` is the server's time in milliseconds. */
export function getOrderNote(order: MallOrderDetail, now: number) {
  if (isPaying(order)) return '支付结果确认后自动更新，请勿重复付款'
  if (isFullyRefunding(order)) return '退款处理中，是否需要寄回商品，请看“退款进度”'
  const refundingCount = countRefundingPieces(order)
  if (order.status === 1 && refundingCount) return `${refundingCount}件退款中，其余商品等待发货`
  if (order.group_missing) return `还差${order.group_missing}人成团，成团后发货`
  switch (order.status) {
    case 1:
      return getPreparationNote(order)
    case 2:
      return getReceiptNote(order, now)
    case 3:
      if (getReviewableLines(order).length) return '说说用得怎么样，帮别人少走弯路'
      return refundingCount ? `${refundingCount}件退款中` : ''
    case 4:
      return '感谢您的购买'
    case 5:
      return getClosingNote(order)
    default:
      return ''
  }
}

/** A presale isn't shipped before its final payment. */
function getPreparationNote({ presellOrder }: MallOrderDetail) {
  if (!owesFinalPayment(presellOrder)) return '商家正在备货，请耐心等待'
  const formatWithoutYear = (time: string) => time.slice(5, 16) // 06-18 10:00
  const { final_start_time, final_end_time } = presellOrder
  return `尾款支付时间：${getTimeZoneNote()}${formatWithoutYear(final_start_time)} 至 ${formatWithoutYear(final_end_time)}`
}

/** What the buyer does to receive the order, or when it counts as received. */
function getReceiptNote({ take, order_model, auto_receive_time }: MallOrderDetail, now: number) {
  if (take) return '请到自提点出示核销码'
  if (order_model) return '服务完成后请确认收货' // goods have the model 0, or none
  if (!auto_receive_time) return '收到商品后请确认收货' // not every server confirms by itself
  const { days, hours } = splitTime(auto_receive_time * 1000 - now)
  if (!days && !hours) return '1小时内自动确认收货'
  return `${days ? `${days}天` : ''}${hours ? `${hours}小时` : ''}后自动确认收货`
}

function getClosingNote({ paid, presellOrder, refunded_price }: MallOrderDetail) {
  if (toCents(refunded_price)) return `已退款 ¥${refunded_price}`
  if (!paid) return '订单未付款，已取消'
  return owesFinalPayment(presellOrder) ? '尾款逾期未付，定金未退还' : '订单已关闭'
}
