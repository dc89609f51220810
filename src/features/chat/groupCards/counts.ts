import type { GroupSupplyStats } from '@/api/supply'
import { cardKinds } from '@/domain/cards/kinds'
import type { CardKind } from '@/domain/cards/kinds'

const toCount = (value = 0) => Math.max(0, Math.floor(value) || 0) // a text such as "3条" counts as 0

/** Returns undefined for a record without any count. */
export function readCounts(stats: GroupSupplyStats) {
  if (cardKinds.every(kind => stats[kind] === undefined)) return undefined
  return Object.fromEntries(cardKinds.map(kind => [kind, toCount(stats[kind])])) as Record<CardKind, number>
}
