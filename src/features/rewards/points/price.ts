import { formatFigure } from '@/domain/market/figures'
import { formatYuan, toCents } from '@/domain/money/amount'

/** 2,800 */
export const pointsText = (points?: number) => formatFigure(points || 0)

/** What is paid beside the points: +5.5元. What costs points alone says so only where it is `whole`: +0元. */
export function cashText(price: unknown, whole = false) {
  const cents = toCents(price)
  return whole || cents > 0 ? `+${formatYuan(cents).replace(/(\.\d)0$/, '$1')}元` : ''
}
