import type { DayRange } from '@/api/promotion'
import { formatDate } from '@/ui/formatTime'
import type { Option } from '@/ui/option'

/** Common ranges of days. `own` is chosen in a calendar. */
export type Span = 'all' | 'today' | 'yesterday' | 'week' | 'month' | 'own'

export const spans: Option<Span>[] = [
  { value: 'all', label: '全部' },
  { value: 'today', label: '今天' },
  { value: 'yesterday', label: '昨天' },
  { value: 'week', label: '最近7天' },
  { value: 'month', label: '本月' },
  { value: 'own', label: '自定义' },
]

export function daysOf(span: Exclude<Span, 'own'>, now: number): DayRange {
  const ago = (days: number) => formatDate(new Date(now).setDate(new Date(now).getDate() - days))
  switch (span) {
    case 'today': return { start_date: ago(0), end_date: ago(0) }
    case 'yesterday': return { start_date: ago(1), end_date: ago(1) }
    case 'week': return { start_date: ago(6), end_date: ago(0) }
    case 'month': return { start_date: `${ago(0).slice(0, 8)}01`, end_date: ago(0) }
    default: return {}
  }
}
