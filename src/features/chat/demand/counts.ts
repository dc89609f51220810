import type { GroupSupplyStats } from '@/api/supply'
import { cardKinds } from '@/domain/cards/kinds'
import type { CardKind } from '@/domain/cards/kinds'

/** How many cards of each kind came into a group today. */
type DemandCounts = Record<CardKind, number>

const countEach = (count: (kind: CardKind) => number) => Object.fromEntries(cardKinds.map(kind => [kind, count(kind)])) as DemandCounts

export const noDemand = countEach(() => 0)

/** Answers nothing for a record that tells no count at all. */
export const readCounts = (stats: GroupSupplyStats) =>
  cardKinds.some(kind => stats[kind] !== undefined) ? countEach(kind => stats[kind] ?? 0) : undefined
