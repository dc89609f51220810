import type { TradeKind } from '@/domain/trade/kinds'

/** What the full list shows, as its address says. */
interface ListMode {
  title: string
  /** Always this kind; otherwise the person switches between both. */
  kind?: TradeKind
  /** What the switch calls wishes and goods; it is missing where the address names no mode. */
  names?: readonly [wishes: string, goods: string]
  featured?: true
  /** Ordered by nothing but their category. */
  byCategory?: true
}

const modes: Record<string, ListMode> = {
  1: { title: '发布列表', names: ['优选求购', '优选发布'], featured: true },
  2: { title: '求购列表', kind: 'wish' },
  3: { title: '出售列表', kind: 'goods' },
  4: { title: '发布列表', names: ['求购', '发布'] },
  5: { title: '出售列表', kind: 'goods', byCategory: true },
}

export const listMode = (type = ''): ListMode => modes[type] ?? { title: '发布列表' }

type OrderKey = 'time' | 'see'

/** Which way each key goes; a tap turns it round first, and then orders by it. */
export interface ListOrder {
  key: OrderKey
  down: Record<OrderKey, boolean>
}

export const firstOrder = (): ListOrder => ({ key: 'time', down: { time: true, see: true } })
export const turnOrder = ({ down }: ListOrder, key: OrderKey): ListOrder => ({ key, down: { ...down, [key]: !down[key] } })
export const orderText = ({ key, down }: ListOrder) => `${key}_${down[key] ? 'desc' : 'asc'}` as const
/** For the other kind of listings; the views keep their way. */
export const backToNewest = ({ down }: ListOrder): ListOrder => ({ key: 'time', down: { ...down, time: true } })
