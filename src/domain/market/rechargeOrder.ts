import { valuesOf } from '@/domain/fields'
import { toCents } from '@/domain/money/amount'
import { findWay } from '@/domain/money/payWays'

/** An order for beans, as people read it. */
export interface RechargeOrder {
  /** Missing where the server doesn't say it: then the order can't be opened. */
  number: string
  cents: number
  beans: string
  /** 支付宝支付 */
  way: string
  /** 支付成功 */
  status: string
  isPaid: boolean
  created: unknown
  paid: unknown
  trade: string
}

const states: Record<string, string> = {
  pending: '待支付',
  success: '支付成功',
  paid: '支付成功',
  failed: '支付失败',
  closed: '已关闭',
  cancelled: '已取消',
  canceled: '已取消',
}

export function readRechargeOrder(record: unknown): RechargeOrder {
  const first = (...names: string[]) => valuesOf(record, ...names).find(Boolean)
  const text = (...names: string[]) => String(first(...names) ?? '')
  const way = text('pay_channel')
  const status = states[text('status', 'pay_status').toLowerCase()]
  return {
    number: text('order_no'),
    cents: toCents(first('amount_yuan')),
    beans: text('beans_amount') || '0',
    way: findWay(way.toLowerCase())?.label ?? (way || '-'),
    status: status ?? (text('status_text', 'status') || '未知状态'),
    isPaid: status === '支付成功',
    created: first('created_at', 'create_time'),
    paid: first('pay_time', 'paid_at'),
    trade: text('trade_no', 'transaction_id', 'pay_order_no', 'order_no') || '-',
  }
}
