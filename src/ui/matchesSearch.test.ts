/*
 * Runs the word search against one quote of two lines. Blanks around a word yield empty words,
 * which match any text.
 */
import { expect, test } from 'vitest'
import { matchesSearch } from './matchesSearch'

test.each([
  [' 4090 ', true],
  ['rtx 全新', true],
  ['4090，全新', true],
  ['RTX 5090', false],
  ['', true],
])('whether the search %j finds a quote: %j', (typed, isFound) => {
  expect(matchesSearch('RTX 4090 24G\n全新', typed)).toBe(isFound)
})
