import type { GoodsOrder } from '@/api/goods'

export type OrderKind = 'recommended' | 'new' | 'price'

/** How a shop's goods are ordered. `way` is that of the price, and is remembered while another order holds. */
interface ShopOrder {
  kind: OrderKind
  way: 'up' | 'down'
}

export const firstOrder: ShopOrder = { kind: 'recommended', way: 'up' }

/** Each tap on the price turns it around; the first one puts the dearest first. */
export function nextOrder({ way }: ShopOrder, kind: OrderKind): ShopOrder {
  if (kind !== 'price') return { kind, way }
  return { kind, way: way === 'up' ? 'down' : 'up' }
}

export const orderQuery = ({ kind, way }: ShopOrder): GoodsOrder =>
  ({ recommended: '', new: 'create_time', price: way === 'up' ? 'price_asc' : 'price_desc' } as const)[kind]
