import type { TradeKind } from '@/domain/trade/tradeKinds'

/** Configuration of the page with the market's listings (`PublishFilter`), chosen by `type` in its query. */
interface ListMode {
  title: string
  /** Shows only this kind. */
  kind?: TradeKind
  /**
   * Labels of the switch between both kinds. Without them there is no switch, and `listType` in the query can select a
   * kind.
   */
  kindLabels?: readonly [wishes: string, goods: string]
  /** Shows only featured listings (优选). */
  featured?: true
  /** Filtered only by category, without sorting. */
  byCategory?: true
}

const modes: Record<string, ListMode> = {
  1: { title: '发布列表', kindLabels: ['优选求购', '优选发布'], featured: true },
  2: { title: '求购列表', kind: 'wish' },
  3: { title: '出售列表', kind: 'goods' },
  4: { title: '发布列表', kindLabels: ['求购', '发布'] },
  5: { title: '出售列表', kind: 'goods', byCategory: true },
}

export const getListMode = (type = ''): ListMode => modes[type] ?? { title: '发布列表' }

/** As in requests. `see` is the number of views. */
type OrderKey = 'time' | 'see'

/** Each key has its own direction. A tap on a key reverses its direction and sorts by it. */
export interface SortOrder {
  key: OrderKey
  isDescending: Record<OrderKey, boolean>
}

export const createSortOrder = (): SortOrder => ({ key: 'time', isDescending: { time: true, see: true } })
export const toggleSortOrder = ({ isDescending }: SortOrder, key: OrderKey): SortOrder => ({
  key,
  isDescending: { ...isDescending, [key]: !isDescending[key] },
})
export const toOrderParameter = ({ key, isDescending }: SortOrder) =>
  `${key}_${isDescending[key] ? 'desc' : 'asc'}` as const
/** Newest first. Keeps the direction for views. */
export const withNewestFirst = ({ isDescending }: SortOrder): SortOrder => ({
  key: 'time',
  isDescending: { ...isDescending, time: true },
})
