import type { TradeListing } from '@/api/trade'
import type { TradeKind } from './kinds'

export const NEGOTIABLE = '沟通协定'

/** Wishes can have no price. Goods always have one, even if it is 0. */
export const priceText = (kind: TradeKind, price: number | string) => kind === 'wish' && Number(price ?? 0) === 0 ? NEGOTIABLE : price

export const qualities: Record<string, string> = { 1: '全新', 2: '拆机新', 3: '九九新' }
export const situations: Record<string, string> = { 1: '功能完好', 2: '轻微瑕疵', 3: '不可使用' }

/** Known facts about the condition of goods. */
export const conditionOf = ({ quality, situation }: { quality?: unknown, situation?: unknown }) => [
  { label: '成色', code: quality, value: qualities[String(quality)] ?? '' },
  { label: '功能状态', code: situation, value: situations[String(situation)] ?? '' },
].filter(({ code }) => code)

/** The condition in one line: 九九新 · 功能完好 */
export const conditionLine = (listing: Parameters<typeof conditionOf>[0]) =>
  conditionOf(listing).map(({ value }) => value).filter(Boolean).join(' · ')

export const isOnShelf = ({ status }: Pick<TradeListing, 'status'>) => status === 1

/** Whether the viewer may open a featured listing. Operators can limit them to members. */
export const isFeaturedListingOpen = (
  { is_high_quality }: Pick<TradeListing, 'is_high_quality'>,
  { isForMembers, isVip }: { isForMembers: boolean, isVip: boolean },
) => is_high_quality !== 1 || !isForMembers || isVip
