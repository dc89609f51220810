import { expect, test } from 'vitest'
import { getActionsInAllGoods, getActionsInList } from './goodsActions'

const shown = { is_show: 1, status: 1, is_good: 0 } as const
const hidden = { ...shown, is_show: 0 } as const
const underReview = { ...shown, status: 0 } as const

test.each([
  ['published, in the list of all products', getActionsInAllGoods(shown), ['hide', 'edit', 'preview', 'recommend']],
  ['hidden, in the list of all products', getActionsInAllGoods(hidden), ['show', 'edit', 'preview', 'recycle']],
  ['under review, in the list of all products', getActionsInAllGoods(underReview), ['edit', 'preview', 'recommend']],
  ['published, in the list of products on sale', getActionsInList(shown, 1), ['hide', 'edit']],
  ['hidden, in the list of sold-out products', getActionsInList(hidden, 3), ['show', 'edit']],
  ['under review, in the list of products on sale', getActionsInList(underReview, 1), ['edit']],
  ['in the recycle bin', getActionsInList(hidden, 5), ['delete', 'restore']],
])('actions for a product: %s', (_, actions, expected) => expect(actions).toEqual(expected))
