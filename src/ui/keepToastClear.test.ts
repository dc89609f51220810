import { expect, test } from 'vitest'
import { findFreeTop } from './keepToastClear'

const allowedArea = { top: 80, bottom: 800 }
/** The toast's top, before it moves. */
const INITIAL_TOP = 400
const TOAST_HEIGHT = 40

// What the toast does, the areas that it mustn't cover, and its top afterwards.
test.each([
  ['stays in the middle if it covers nothing', [], 400],
  ['moves below a field whose middle is higher than its own', [{ top: 380, bottom: 420 }], 420],
  ['moves above a field whose middle is lower than its own', [{ top: 430, bottom: 490 }], 390],
  [
    'moves further if the nearest position was just tapped',
    [
      { top: 430, bottom: 490 },
      { top: 340, bottom: 400 },
    ],
    490,
  ],
  ['stays in the middle if there is no free position', [{ top: 0, bottom: 900 }], 400],
])('a toast %s', (_, occupied, top) => {
  expect(findFreeTop(INITIAL_TOP, TOAST_HEIGHT, occupied, allowedArea)).toBe(top)
})
