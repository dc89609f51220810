import { cardKinds, kinds } from '@/domain/cards/kinds'
import type { CardKind } from '@/domain/cards/kinds'
import { isRecord } from '@/domain/fields'
import { parseCount } from '@/session/unread'

/** How many cards of each kind the order hall has. */
export type HallCounts = Record<CardKind, number>

export const countedKinds = cardKinds.map(kind => ({ kind, label: `正在${kinds[kind].hall.name}` }))

export function readHallCounts(page: unknown) {
  const counts = isRecord(page) ? page.category_counts : undefined
  return Object.fromEntries(cardKinds.map((kind) => {
    const found = isRecord(counts) ? parseCount(counts[kind]) : undefined
    if (found === undefined) throw new Error('订单大厅分类统计数据格式异常')
    return [kind, found]
  })) as HallCounts
}
