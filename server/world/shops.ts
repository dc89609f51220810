import type { World } from '.'
import { state } from './state'

/** What the mall knows of a merchant beside the name and picture in `world.merchants`. */
export interface ShopTraits {
  /** The platform's own. */
  is_trader: 0 | 1
  /** 1 a person, 2 a company. */
  type_id: 1 | 2
  merchant_tags: string[]
  followers: number
  /** Of five. */
  score: number
}

const traits: Record<number, ShopTraits> = {
  1: { is_trader: 1, type_id: 2, merchant_tags: [], followers: 86_000, score: 4.8 },
  3: { is_trader: 0, type_id: 2, merchant_tags: ['gold_supplier'], followers: 24_000, score: 4.9 },
  5: { is_trader: 0, type_id: 1, merchant_tags: [], followers: 1092, score: 4.7 },
  6: { is_trader: 0, type_id: 2, merchant_tags: ['field_certified'], followers: 6300, score: 4.8 },
  7: { is_trader: 0, type_id: 2, merchant_tags: ['field_certified'], followers: 3750, score: 4.6 },
  8: { is_trader: 0, type_id: 2, merchant_tags: [], followers: 860, score: 4.5 },
}

const unknown: ShopTraits = { is_trader: 0, type_id: 1, merchant_tags: [], followers: 0, score: 5 }

export const shopTraits = (mer_id: number) => traits[mer_id] ?? unknown

/** Whom people follow, by uid; the newest last. */
const follows = state('shop follows', () => new Map<number, Set<number>>([[7, new Set([5, 6, 3])]]))

export function followedShops(world: World, uid: number) {
  const all = follows.of(world)
  if (!all.has(uid)) all.set(uid, new Set())
  return all.get(uid)!
}
