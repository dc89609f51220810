import type { HallPageRecord } from '@/api/hall'
import { cardKinds, kinds } from '@/domain/cards/kinds'
import type { CardKind } from '@/domain/cards/kinds'

/** How many cards of each kind the order hall has. */
export type HallCounts = Record<CardKind, number>

export const countedKinds = cardKinds.map(kind => ({ kind, label: `正在${kinds[kind].hall.name}` }))

/** A missing count is no 0. */
export function readHallCounts({ category_counts: counts }: HallPageRecord): HallCounts {
  if (cardKinds.some(kind => !(counts[kind] >= 0))) throw new Error('订单大厅分类统计数据格式异常')
  return counts
}
