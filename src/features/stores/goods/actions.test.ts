import { expect, test } from 'vitest'
import { actsAtHome, actsInList } from './actions'

const shown = { is_show: 1, status: 1, is_good: 0 } as const
const hidden = { ...shown, is_show: 0 } as const
const reviewed = { ...shown, status: 0 } as const

test('what a merchant can do with a product', () => {
  expect([shown, hidden, reviewed].map(actsAtHome)).toEqual([['hide', 'edit', 'preview', 'recommend'], ['show', 'edit', 'preview', 'recycle'], ['edit', 'preview', 'recommend']])
  expect([actsInList(shown, 1), actsInList(hidden, 3), actsInList(reviewed, 1), actsInList(hidden, 5)]).toEqual([['hide', 'edit'], ['show', 'edit'], ['edit'], ['delete', 'restore']])
})
