import type { TradeListing } from '@/api/trade'
import type { TradeKind } from './kinds'

/** 9999 as it came, 1.72万 from ten thousand on: cut, so that nothing looks dearer than it is. */
export function formatListingPrice(price: unknown) {
  const whole = Number.parseInt(String(price), 10)
  return whole >= 10_000 ? `${toFixedTwo(whole / 10_000)}万` : String(price ?? '')
}

/** 1.00, 1.50, 1.23; what is cut off leaves no zeros behind: 1.1, 1. */
function toFixedTwo(amount: number) {
  const [whole, part = ''] = String(amount).split('.')
  return part.length < 2 ? amount.toFixed(2) : String(Number(`${whole}.${part.slice(0, 2)}`))
}

export const NEGOTIABLE = '沟通协定'

/** Who wants to buy may leave the price open; who sells names one, if only 0. */
export const priceText = (kind: TradeKind, price: unknown) =>
  kind === 'wish' && Number(price ?? 0) === 0 ? NEGOTIABLE : formatListingPrice(price)

export const qualities: Record<string, string> = { 1: '全新', 2: '拆机新', 3: '九九新' }
export const situations: Record<string, string> = { 1: '功能完好', 2: '轻微瑕疵', 3: '不可使用' }

/** The condition of goods, as far as it was told. */
export const conditionOf = ({ quality, situation }: { quality?: unknown, situation?: unknown }) => [
  { label: '成色', code: quality, value: qualities[String(quality)] ?? '' },
  { label: '功能状态', code: situation, value: situations[String(situation)] ?? '' },
].filter(({ code }) => code)

/** The same in a line: 九九新 · 功能完好 */
export const conditionLine = (listing: Parameters<typeof conditionOf>[0]) =>
  conditionOf(listing).map(({ value }) => value).filter(Boolean).join(' · ')

export const isOnShelf = ({ status }: Pick<TradeListing, 'status'>) => status === 1

/** Who is behind a featured listing only members see, while the operators keep it for them. */
export const isFeaturedListingOpen = (
  { is_high_quality }: Pick<TradeListing, 'is_high_quality'>,
  { isForMembers, isMember }: { isForMembers: boolean, isMember: boolean },
) => is_high_quality !== 1 || !isForMembers || isMember
