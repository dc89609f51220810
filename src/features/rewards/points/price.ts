import { formatNumber } from '@/domain/market/numbers'
import { formatAmount, formatYuan, toCents } from '@/domain/money/amount'

/** 2,800 */
export const formatPoints = (points?: number) => formatNumber(points || 0)

/** The money part of an order, as the server writes it: 12.50. 0 if it is missing. */
export const formatCash = (price?: string) => (toCents(price || 0) === 0 ? '0' : formatAmount(price))

/** The money part of a price: +5.5元. Empty for 0, or +0元 with `showZero`. */
export function formatCashPart(price: unknown, showZero = false) {
  const cents = toCents(price || 0)
  return showZero || cents !== 0 ? `+${formatYuan(cents).replace(/(\.\d)0$/, '$1')}元` : ''
}
