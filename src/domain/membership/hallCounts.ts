import type { HallPageRecord } from '@/api/hall'
import { cardKinds, kinds } from '@/domain/cards/kinds'
import type { CardKind } from '@/domain/cards/kinds'

/** Number of cards of each kind in the order hall. */
export type HallCounts = Record<CardKind, number>

/** `label` stands below the count of a kind: 正在询价 */
export const countedKinds = cardKinds.map(kind => ({ kind, label: `正在${kinds[kind].hall.name}` }))

/** `null` means 0. Throws when a count is missing, because 0 would be wrong. */
export function readHallCounts({ category_counts }: HallPageRecord): HallCounts {
  const counts = cardKinds.map(kind => {
    const count = category_counts[kind] === null ? 0 : category_counts[kind]
    if (!(count >= 0)) throw new Error('订单大厅分类统计数据格式异常')
    return [kind, count]
  })
  return Object.fromEntries(counts) as HallCounts
}
