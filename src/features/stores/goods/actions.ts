import type { GoodsKind, MerchantGoodsRow } from '@/api/goodsAdmin'

export type GoodsAct = 'hide' | 'show' | 'edit' | 'preview' | 'recycle' | 'recommend' | 'delete' | 'restore'

type Row = Pick<MerchantGoodsRow, 'is_show' | 'status' | 'is_good'>

/** Merchants can only publish or hide products that the platform has approved. */
const shelfAct = ({ is_show, status }: Row): GoodsAct[] => status === 1 ? [is_show ? 'hide' : 'show'] : []

/** Actions in the list of all of a shop's products. */
export const actsAtHome = (row: Row): GoodsAct[] => [...shelfAct(row), 'edit', 'preview', row.is_show ? 'recommend' : 'recycle']

/** Actions in the other lists: on sale, sold out, deleted. */
export const actsInList = (row: Row, kind: GoodsKind): GoodsAct[] => kind === 5 ? ['delete', 'restore'] : [...shelfAct(row), 'edit']
