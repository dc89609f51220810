import type { DayRange } from '@/api/promotion'
import { formatDate } from '@/ui/formatTime'
import type { Option } from '@/ui/option'

/** Ranges of days to choose from. For `custom`, the user picks the days. */
export type DayRangeName = 'all' | 'today' | 'yesterday' | 'week' | 'month' | 'custom'

export const dayRangeOptions: Option<DayRangeName>[] = [
  { value: 'all', label: '全部' },
  { value: 'today', label: '今天' },
  { value: 'yesterday', label: '昨天' },
  { value: 'week', label: '最近7天' },
  { value: 'month', label: '本月' },
  { value: 'custom', label: '自定义' },
]

export function getDayRange(range: Exclude<DayRangeName, 'custom'>, today: Date): DayRange {
  const getDateBefore = (days: number) => formatDate(new Date(today).setDate(today.getDate() - days))
  switch (range) {
    case 'today':
      return { start_date: getDateBefore(0), end_date: getDateBefore(0) }
    case 'yesterday':
      return { start_date: getDateBefore(1), end_date: getDateBefore(1) }
    case 'week':
      return { start_date: getDateBefore(6), end_date: getDateBefore(0) }
    case 'month':
      return { start_date: `${getDateBefore(0).slice(0, 8)}01`, end_date: getDateBefore(0) }
    default:
      return {} // `all`: no limits
  }
}
