import { takesQuotes } from '@/domain/cards/kinds'
import type { CardKind } from '@/domain/cards/kinds'
import type { Filters } from './usePublishedCards'

export const LIFECYCLE_FILTERS = [
  { value: 'all', label: '全部' },
  { value: 'effective', label: '生效中' },
  { value: 'closed', label: '已关闭' },
  { value: 'expired', label: '已过期' },
] as const

/** Filters by whether other users have responded to the card. */
export const getBehaviorOptions = (kind: CardKind) =>
  takesQuotes(kind)
    ? ([
        { value: 'all', label: '全部' },
        { value: 'has', label: '有报价记录' },
        { value: 'none', label: '暂无报价' },
      ] as const)
    : ([
        { value: 'all', label: '全部' },
        { value: 'has', label: '已联系' },
        { value: 'none', label: '未联系' },
      ] as const)

export const SENT_WITHIN_OPTIONS = [
  { value: 'all', label: '全部' },
  { value: '1', label: '近1天' },
  { value: '3', label: '近3天' },
  { value: '7', label: '近7天' },
] as const
export const EXPIRES_WITHIN_OPTIONS = [
  { value: 'all', label: '全部' },
  { value: '3', label: '3天内到期' },
  { value: '7', label: '7天内到期' },
] as const

/** The active filters, which can be removed one by one. */
export function getActiveFilters(kind: CardKind, filters: Filters) {
  const labels: Record<keyof Filters, string> = {
    behavior: getBehaviorOptions(kind).find(({ value }) => value === filters.behavior)!.label,
    sent_within_days: `近${filters.sent_within_days}天发布`,
    expire_within_days: `${filters.expire_within_days}天内到期`,
  }
  const names = Object.keys(labels) as (keyof Filters)[]
  return names.filter(name => filters[name] !== 'all').map(name => ({ value: name, label: labels[name] }))
}
