import type { GroupSupplyStats } from '@/api/supply'
import { cardKinds } from '@/domain/cards/kinds'
import type { CardKind } from '@/domain/cards/kinds'

type DemandCounts = Record<CardKind, number>

const countEach = (count: (kind: CardKind) => number) => Object.fromEntries(cardKinds.map(kind => [kind, count(kind)])) as DemandCounts

export const noDemand = countEach(() => 0)

/** Returns undefined for a record without any count. */
export const readCounts = (stats: GroupSupplyStats) =>
  cardKinds.some(kind => stats[kind] !== undefined) ? countEach(kind => stats[kind] ?? 0) : undefined
