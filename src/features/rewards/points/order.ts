import type { PointsOrder } from '@/api/points'
import { formatPhone } from '@/ui/formatPhone'
import { getTimeZoneNote } from '@/ui/formatTime'
import { isPaymentPending } from './exchangeCall'

// `status` of a paid order. 0: not sent yet.
export const SHIPPED = 1
export const RECEIVED = 2
export const COMPLETED = 3

export const orderSteps = ['待付款', '待发货', '待收货', '已完成']

/** Status of an order in a list. */
export function getStatusText({ paid, status }: Pick<PointsOrder, 'paid' | 'status'>) {
  if (!paid) return '待付款'
  return ['待发货', '待收货'][status] ?? '已完成' // a received order counts as completed
}

interface OrderHeader {
  title: string
  note: string
  /** Index in `orderSteps`. */
  currentStep?: number
}

/** What the order's page says at its top. */
export function getOrderHeader(order: PointsOrder): OrderHeader {
  const { paid, status, cancel_time: paymentDeadline, add_time_y, create_time, pay_time } = order
  if (isPaymentPending(order))
    return { title: '正在确认支付结果', note: '支付结果确认后自动更新，请勿重复付款', currentStep: 0 }
  if (!paid && status === 0)
    return {
      title: paymentDeadline ? `请在 ${getTimeZoneNote()}${paymentDeadline} 前完成支付!` : '待付款',
      note: [add_time_y, create_time].join(' '), // the date is empty if `create_time` contains it
      currentStep: 0,
    }
  if (status === RECEIVED) return { title: '', note: pay_time } // there is no step between received and completed
  return {
    title: getStatusText({ paid: 1, status }), // an order with this status counts as paid
    note: pay_time,
    currentStep: Math.min(status + 1, orderSteps.length - 1),
  }
}

/** The order was sent as a parcel, which can be tracked. */
export const isParcel = ({ delivery_type }: Pick<PointsOrder, 'delivery_type'>) =>
  delivery_type === 1 || delivery_type === 'express'

/** Labels and values. Empty before the order is sent. */
export function getDeliveryRows({ delivery_type, delivery_id, delivery_name }: PointsOrder): [string, string][] {
  switch (delivery_type) {
    case 1:
    case 'express':
      return [
        ['快递单号：', delivery_id],
        ['快递公司：', delivery_name],
      ]
    case 2:
      return [
        ['配送方式：', '送货'],
        ['配送员：', delivery_name],
        ['联系电话：', formatPhone(delivery_id)],
      ]
    case 'send':
      return [
        ['送货人电话：', formatPhone(delivery_id)],
        ['配送人姓名：', delivery_name],
      ]
    default:
      return []
  }
}
