import type { TradeKind } from '@/domain/trade/kinds'

/** Configuration of the full list, chosen by `type` in the query. */
interface ListMode {
  title: string
  /** Shows only this kind. Otherwise the user can switch. */
  kind?: TradeKind
  /** Labels of the switch. Undefined without a `type`. */
  names?: readonly [wishes: string, goods: string]
  featured?: true
  /** Filtered only by category, without sorting. */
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

/** The direction for each key. A tap reverses it and sorts by this key. */
export interface ListOrder {
  key: OrderKey
  down: Record<OrderKey, boolean>
}

export const defaultOrder = (): ListOrder => ({ key: 'time', down: { time: true, see: true } })
export const toggleOrder = ({ down }: ListOrder, key: OrderKey): ListOrder => ({ key, down: { ...down, [key]: !down[key] } })
export const orderText = ({ key, down }: ListOrder) => `${key}_${down[key] ? 'desc' : 'asc'}` as const
/** For the other kind of listings: sorts by time again, and keeps the direction for views. */
export const backToNewest = ({ down }: ListOrder): ListOrder => ({ key: 'time', down: { ...down, time: true } })
