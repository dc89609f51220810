import type { GoodsOrder } from '@/api/goods'

export type OrderKind = 'recommended' | 'new' | 'price'

/** Sort order of a shop's products. `way` is the direction for prices. It is remembered while another order is active. */
interface ShopOrder {
  kind: OrderKind
  way: 'up' | 'down'
}

export const firstOrder: ShopOrder = { kind: 'recommended', way: 'up' }

/** Each tap on the price reverses the direction. The first tap sorts the highest price first. */
export function nextOrder({ way }: ShopOrder, kind: OrderKind): ShopOrder {
  if (kind !== 'price') return { kind, way }
  return { kind, way: way === 'up' ? 'down' : 'up' }
}

export const orderQuery = ({ kind, way }: ShopOrder): GoodsOrder =>
  ({ recommended: '', new: 'create_time', price: way === 'up' ? 'price_asc' : 'price_desc' } as const)[kind]
