import type { TradeKind } from '@/domain/trade/tradeKinds'
import { formatDate, getTodayInChina } from '@/ui/formatTime'

/** How long a listing stays online: a month (wishes a week), two days if it is urgent, or until a chosen day. */
export type Expiry = 'normal' | 'urgent' | 'custom'

export const expiryNames: Record<TradeKind, Record<Expiry, string>> = {
  goods: { normal: '正常 一个月后失效', urgent: '急售 48小时后失效', custom: '自定义选时间' },
  wish: { normal: '正常 一周后失效', urgent: '急购 48小时后失效', custom: '自定义选时间' },
}

const formatDateAfterDays = (today: Date, days: number) =>
  formatDate(new Date(today.getFullYear(), today.getMonth(), today.getDate() + days))

/** The same day of a later month, or its last day if that month is shorter. */
export function formatDateAfterMonths(today: Date, months: number) {
  const month = today.getMonth() + months
  const lastDay = new Date(today.getFullYear(), month + 1, 0).getDate()
  return formatDate(new Date(today.getFullYear(), month, Math.min(today.getDate(), lastDay)))
}

/** The last day of a listing. A chosen day that has passed meanwhile is replaced by that of `normal`. */
export function getExpiryDate(
  kind: TradeKind,
  { expiry, date }: { expiry: Expiry; date: string },
  today = getTodayInChina(),
) {
  if (expiry === 'urgent') return formatDateAfterDays(today, 2)
  if (expiry === 'custom' && date >= formatDate(today)) return date
  return kind === 'goods' ? formatDateAfterMonths(today, 1) : formatDateAfterDays(today, 7)
}
