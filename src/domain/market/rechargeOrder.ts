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

export const readRechargeOrder = (record: RechargeOrderRecord): RechargeOrder => ({
  orderNumber: record.order_no,
  cents: toCents(record.amount_yuan || 0),
  beans: String(record.beans_amount || 0),
  payMethod: findPaymentMethod(record.pay_channel)?.label ?? (record.pay_channel || '-'),
  status: statusTexts[record.status] ?? (record.status_text || record.status || '未知状态'),
  isPaid: record.status === 'success',
  createdAt: record.created_at,
  paidAt: record.pay_time,
  tradeNumber: record.trade_no || record.order_no || '-',
})
