import type { RechargeOrderRecord } from '@/api/beans'
import { toCents } from '@/domain/money/amount'
import { findWay } from '@/domain/money/payWays'

/** An order for beans, ready to show. */
export interface RechargeOrder {
  /** Empty when the server doesn't send it. The order can't be opened then. */
  number: string
  cents: number
  beans: string
  /** 支付宝支付 */
  way: string
  /** 支付成功 */
  status: string
  isPaid: boolean
  created: string
  paid: string
  trade: string
}

const states: Record<RechargeOrderRecord['status'], string> = { pending: '待支付', success: '支付成功', failed: '支付失败', closed: '已关闭', cancelled: '已取消' }

export const readRechargeOrder = ({ order_no, amount_yuan, beans_amount, pay_channel, status, status_text, created_at, pay_time, trade_no }: RechargeOrderRecord): RechargeOrder => ({
  number: order_no,
  cents: toCents(amount_yuan),
  beans: String(beans_amount || 0),
  way: findWay(pay_channel)?.label ?? (pay_channel || '-'),
  status: states[status] ?? (status_text || status || '未知状态'),
  isPaid: status === 'success',
  created: created_at,
  paid: pay_time,
  trade: trade_no || order_no || '-',
})
