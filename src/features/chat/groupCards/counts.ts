import type { GroupSupplyStats } from '@/api/supply'
import { cardKinds } from '@/domain/cards/kinds'
import type { CardKind } from '@/domain/cards/kinds'

type CardCounts = Record<CardKind, number>

const countByKind = (count: (kind: CardKind) => number) =>
  Object.fromEntries(cardKinds.map(kind => [kind, count(kind)])) as CardCounts

/** Returns undefined for a record without any count. */
export const readCounts = (stats: GroupSupplyStats) =>
  cardKinds.some(kind => stats[kind] !== undefined)
    ? countByKind(kind => Math.max(0, Math.floor(stats[kind] ?? 0) || 0)) // `|| 0`: a text such as "3条"
    : undefined
