import type { TradeListing } from '@/api/trade'
import { UNKNOWN } from '../market/numbers'
import type { TradeKind } from './tradeKinds'

export const NEGOTIABLE_TEXT = '沟通协定'

/**
 * From ten thousand a price is cut after two decimals, so that 99999 is 9.99万 and not 10.00万. Wishes can have no
 * price. Goods always have one, even if it is 0.
 */
export function formatListingPrice(kind: TradeKind, price?: number | string | null) {
  const amount = Number(price ?? 0)
  if (kind === 'wish' && amount === 0) return NEGOTIABLE_TEXT
  if (price == null || price === '') return UNKNOWN
  return amount >= 10_000 ? `${(Math.floor(amount / 100) / 100).toFixed(2)}万` : price
}

export const qualityNames: Record<string, string> = { 1: '全新', 2: '拆机新', 3: '九九新' }
export const situationNames: Record<string, string> = { 1: '功能完好', 2: '轻微瑕疵', 3: '不可使用' }

/** The condition of goods, as far as the seller has described it. */
export const getCondition = ({ quality, situation }: { quality?: unknown; situation?: unknown }) =>
  [
    { label: '成色', code: quality, value: qualityNames[String(quality)] ?? '' },
    { label: '功能状态', code: situation, value: situationNames[String(situation)] ?? '' },
  ].filter(({ code }) => code)

/** The condition in one line: 九九新 · 功能完好 */
export const formatCondition = (listing: Parameters<typeof getCondition>[0]) =>
  getCondition(listing)
    .map(({ value }) => value)
    .filter(Boolean)
    .join(' · ')

/** Other listings are offline: their owner or the operators have withdrawn them, or they have expired. */
export const isOnShelf = ({ status }: Pick<TradeListing, 'status'>) => status === 1

/**
 * Whether the viewer may see who offers a listing. Operators can hide the owners of featured listings (优选) from users
 * who aren't members.
 */
export const isFeaturedListingOpen = (
  { is_high_quality }: Pick<TradeListing, 'is_high_quality'>,
  { isForMembers, isVip }: { isForMembers: boolean; isVip: boolean },
) => is_high_quality !== 1 || !isForMembers || isVip
