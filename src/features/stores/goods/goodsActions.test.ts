/*
 * Compares the action names for published, hidden and under-review rows, including their order, in
 * the full list and in the lists by kind. The table calls the functions while it is built, so the
 * test body only compares results.
 */
import { expect, test } from 'vitest'
import { getActionNamesInFullList, getActionNamesInList } from './goodsActions'

const shown = { is_show: 1, status: 1 } as const
const hidden = { ...shown, is_show: 0 } as const
/**
 * `is_show` stays 1, so 'hide' is missing because of `status` alone, while 'recommend' remains.
 */
const underReview = { ...shown, status: 0 } as const

test.each([
  ['published, in the list of all products', getActionNamesInFullList(shown), ['hide', 'edit', 'preview', 'recommend']],
  ['hidden, in the list of all products', getActionNamesInFullList(hidden), ['show', 'edit', 'preview', 'recycle']],
  [
    'under review, in the list of all products',
    getActionNamesInFullList(underReview),
    ['edit', 'preview', 'recommend'],
  ],
  ['published, in the list of products on sale', getActionNamesInList(shown, 1), ['hide', 'edit']],
  ['hidden, in the list of sold-out products', getActionNamesInList(hidden, 3), ['show', 'edit']],
  ['under review, in the list of products on sale', getActionNamesInList(underReview, 1), ['edit']],
  ['in the recycle bin', getActionNamesInList(hidden, 5), ['delete', 'restore']],
])('actions for a product: %s', (_, actions, expected) => expect(actions).toEqual(expected))
