import { isRecord } from '@/domain/fields'
import type { CardKind } from '@/domain/cards/kinds'
import { parseCount } from '@/session/unread'

/** How many cards of each kind the order hall has. */
export type HallCounts = Record<CardKind, number>

export const countedKinds = [
  { kind: 'inquiry', label: '正在询价' },
  { kind: 'purchase', label: '正在求购' },
  { kind: 'product', label: '正在出售' },
] as const satisfies { kind: CardKind, label: string }[]

export function readHallCounts(page: unknown): HallCounts {
  const counts = isRecord(page) ? page.category_counts : undefined
  const count = (kind: string) => {
    const found = isRecord(counts) ? parseCount(counts[kind]) : undefined
    if (found === undefined) throw new Error('订单大厅分类统计数据格式异常')
    return found
  }
  return { inquiry: count('inquiry'), purchase: count('purchase'), product: count('product') }
}
