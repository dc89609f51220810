import type { RechargeOrderRecord } from '@/api/beans'
import { toCents } from '@/domain/money/amount'
import { findPaymentMethod } from '@/domain/money/paymentMethods'

/** An order for beans, ready to show. */
export interface RechargeOrder {
  /** Empty when the server doesn't send it. The order can't be opened then. */
  orderNumber: string
  cents: number
  beans: string
  /** Such as 支付宝支付. */
  payMethod: string
  /** Such as 支付成功. */
  status: string
  isPaid: boolean
  createdAt: string
  paidAt: string
  /** The payment's own number, or the order's if the server sends none. */
  tradeNumber: string
}

const statusTexts: Record<RechargeOrderRecord['status'], string> = {
  pending: '待支付',
  success: '支付成功',
  failed: '支付失败',
  closed: '已关闭',
  cancelled: '已取消',
}

export const readRechargeOrder = ({
  order_no,
  amount_yuan,
  beans_amount,
  pay_channel,
  status,
  status_text,
  created_at,
  pay_time,
  trade_no,
}: RechargeOrderRecord): RechargeOrder => ({
  orderNumber: order_no,
  cents: toCents(amount_yuan || 0),
  beans: String(beans_amount || 0),
  payMethod: findPaymentMethod(pay_channel)?.label ?? (pay_channel || '-'),
  status: statusTexts[status] ?? (status_text || status || '未知状态'),
  isPaid: status === 'success',
  createdAt: created_at,
  paidAt: pay_time,
  tradeNumber: trade_no || order_no || '-',
})
