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
export const getActiveFilters = (
  kind: CardKind,
  { behavior, sent_within_days: sent, expire_within_days: expiry }: Filters,
): { value: keyof Filters; label: string }[] => [
  ...(behavior === 'all'
    ? []
    : [{ value: 'behavior' as const, label: getBehaviorOptions(kind).find(({ value }) => value === behavior)!.label }]),
  ...(sent === 'all' ? [] : [{ value: 'sent_within_days' as const, label: `近${sent}天发布` }]),
  ...(expiry === 'all' ? [] : [{ value: 'expire_within_days' as const, label: `${expiry}天内到期` }]),
]
