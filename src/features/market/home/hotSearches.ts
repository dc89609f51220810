import type { HotSearch as HotSearchRecord } from '@/api/market'
import { formatChange } from '@/domain/market/numbers'

/** A popular search, with the change of its price. */
export interface HotSearch {
  name: string
  change: string
}

export const readHotSearches = (rows: readonly HotSearchRecord[]) =>
  rows.map(({ name, rate }, index): HotSearch => ({
    name: name.trim() || `热搜${index + 1}`,
    change: formatChange(rate, 2, '%'),
  }))
