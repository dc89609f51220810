import type { RankingPeriod } from '@/api/promotion'
import type { Option } from '@/ui/option'

/** Periods of the rankings. */
export const periods: Option<RankingPeriod>[] = [
  { value: 'week', label: '周排行' },
  { value: 'month', label: '月排行' },
]
