import type { TradeListing } from '@/api/trade'
import type { TradeKind } from './kinds'

export const NEGOTIABLE = '沟通协定'

/** Who wants to buy may leave the price open; who sells names one, if only 0. */
export const priceText = (kind: TradeKind, price: number | string) => kind === 'wish' && Number(price ?? 0) === 0 ? NEGOTIABLE : price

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
  { isForMembers, isVip }: { isForMembers: boolean, isVip: boolean },
) => is_high_quality !== 1 || !isForMembers || isVip
