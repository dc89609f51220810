import { expect, test } from 'vitest'
import { actsAtHome, actsInList } from './actions'

const shown = { is_show: 1, status: 1, is_good: 0 } as const
const hidden = { ...shown, is_show: 0 } as const
const reviewed = { ...shown, status: 0 } as const

test.each([
  ['on the shelf, at home', actsAtHome(shown), ['hide', 'edit', 'preview', 'recommend']],
  ['off the shelf, at home', actsAtHome(hidden), ['show', 'edit', 'preview', 'recycle']],
  ['under review, at home', actsAtHome(reviewed), ['edit', 'preview', 'recommend']],
  ['on sale', actsInList(shown, 1), ['hide', 'edit']],
  ['sold out', actsInList(hidden, 3), ['show', 'edit']],
  ['on sale, under review', actsInList(reviewed, 1), ['edit']],
  ['in the bin', actsInList(hidden, 5), ['delete', 'restore']],
])('what a merchant can do with a product %s', (_, acts, expected) => expect(acts).toEqual(expected))
