import { findRows, firstGiven, firstTruthy } from '@/domain/fields'
import { changeText } from '@/domain/market/figures'

/** What people look for, and how its price moves. */
export interface HotSearch {
  name: string
  change: string
}

export const readHotSearches = (answer: unknown) => findRows(answer, 'list', 'rank', 'ranks', 'hot_searches', 'items').map((row, place): HotSearch => {
  const change = firstGiven(row, 'rate', 'chg', 'change_pct', 'change_rate', 'change_percent', 'percent', 'ChangePct')
  const name = firstTruthy(row, 'name', 'title', 'keyword', 'search_keyword', 'product_name', 'Keyword')
  return { name: String(name ?? `热搜${place + 1}`).trim(), change: changeText(change, 2, '%') }
})
