import type { GoodsKind, MerchantGoodsRow } from '@/api/goodsAdmin'

export type GoodsAct = 'hide' | 'show' | 'edit' | 'preview' | 'recycle' | 'recommend' | 'delete' | 'restore'

type Row = Pick<MerchantGoodsRow, 'is_show' | 'status' | 'is_good'>

/** Only what the platform lets the merchant decide goes on the shelf and off it. */
const shelfAct = ({ is_show, status }: Row): GoodsAct[] => status === 1 ? [is_show ? 'hide' : 'show'] : []

/** What can be done with a product among all of a shop's goods. */
export const actsAtHome = (row: Row): GoodsAct[] => [...shelfAct(row), 'edit', 'preview', row.is_show ? 'recommend' : 'recycle']

/** And in the lists of one kind: on sale, sold out, in the bin. */
export const actsInList = (row: Row, kind: GoodsKind): GoodsAct[] => kind === 5 ? ['delete', 'restore'] : [...shelfAct(row), 'edit']
