import type { GoodsKind, MerchantGoodsRow } from '@/api/goodsAdmin'

export type GoodsActionName = 'hide' | 'show' | 'edit' | 'preview' | 'recycle' | 'recommend' | 'delete' | 'restore'

type Row = Pick<MerchantGoodsRow, 'is_show' | 'status'>

/** Merchants can only publish or hide products that the platform has approved (`status` 1). */
const getShelfActionNames = ({ is_show, status }: Row): GoodsActionName[] =>
  status === 1 ? [is_show ? 'hide' : 'show'] : []

/** Actions in the list of all of a shop's products. */
export const getActionNamesInFullList = (row: Row): GoodsActionName[] => [
  ...getShelfActionNames(row),
  'edit',
  'preview',
  row.is_show ? 'recommend' : 'recycle',
]

/** Actions in the other lists: on sale (`kind` 1), sold out (3), in the recycle bin (5). */
export const getActionNamesInList = (row: Row, kind: GoodsKind): GoodsActionName[] =>
  kind === 5 ? ['delete', 'restore'] : [...getShelfActionNames(row), 'edit']
