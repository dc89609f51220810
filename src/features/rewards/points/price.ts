import { formatFigure } from '@/domain/market/figures'
import { formatYuan, toCents } from '@/domain/money/amount'

/** 2,800 */
export const pointsText = (points?: number) => formatFigure(points || 0)

/** The money part of a price: +5.5元. Empty for 0, or +0元 with `whole`. */
export function cashText(price: unknown, whole = false) {
  const cents = toCents(price)
  return whole || cents > 0 ? `+${formatYuan(cents).replace(/(\.\d)0$/, '$1')}元` : ''
}
