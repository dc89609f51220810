/*
 * Checks where a toast 40 pixels high lands if it wants to stand at 400.
 */
import { expect, test } from 'vitest'
import { findFreeTop } from './toastPlace'

const room = { top: 80, bottom: 800 }

// In the fourth row 390 overlaps the tapped place, and 490 is nearer than 300.
test.each([
  ['nothing is in its way', [], 400],
  ['a field is in its way, a little above', [{ top: 380, bottom: 420 }], 420],
  ['a field is in its way, a little below', [{ top: 430, bottom: 490 }], 390],
  ['the free place beside the field was tapped', [{ top: 430, bottom: 490 }, { top: 340, bottom: 400 }], 490],
  ['no place is free', [{ top: 0, bottom: 900 }], 400],
])('where a toast stands when %s', (_, taken, top) => {
  expect(findFreeTop(400, 40, taken, room)).toBe(top)
})
