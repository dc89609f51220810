import type { GoodsSortOrder } from '@/api/goods'

export type SortKind = 'recommended' | 'new' | 'price'

/** Sort order of a shop's products. `direction` is for prices, and is kept while another order is active. */
interface ShopSort {
  kind: SortKind
  direction: 'up' | 'down'
}

export const defaultSort: ShopSort = { kind: 'recommended', direction: 'up' }

/** Each tap on the price reverses the direction. The first tap sorts the highest price first. */
export function getNextSort({ direction }: ShopSort, kind: SortKind): ShopSort {
  if (kind !== 'price') return { kind, direction }
  return { kind, direction: direction === 'up' ? 'down' : 'up' }
}

export function toOrderParameter({ kind, direction }: ShopSort): GoodsSortOrder {
  if (kind === 'price') return direction === 'up' ? 'price_asc' : 'price_desc'
  return kind === 'new' ? 'create_time' : ''
}
