import { cardKinds, kinds } from '@/domain/cards/kinds'
import type { CardKind } from '@/domain/cards/kinds'
import { firstPresent, isRecord, valuesOf } from '@/domain/fields'

/** How many cards of each kind came into a group today. */
type DemandCounts = Record<CardKind, number>

const countEach = (count: (kind: CardKind) => number) => Object.fromEntries(cardKinds.map(kind => [kind, count(kind)])) as DemandCounts

export const noDemand = countEach(() => 0)

/** Answers nothing for a record that tells no count at all. */
export function readCounts(data: unknown): DemandCounts | undefined {
  const holders = [...valuesOf(data, 'today_demand_stats', 'supply_stats', 'stats', 'today_stats', 'demand_stats'), data].filter(isRecord)
  for (const holder of holders) {
    const read = (kind: CardKind) => firstPresent(...valuesOf(holder, ...kinds[kind].counts))
    if (cardKinds.some(kind => read(kind) !== undefined)) return countEach(kind => Math.max(0, Math.floor(Number(read(kind) ?? 0)) || 0))
  }
}
