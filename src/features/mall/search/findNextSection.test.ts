/*
 * Checks which section counts as next for several scroll positions and heights, including those
 * without an answer.
 */
import { expect, test } from 'vitest'
import { findNextSection } from './findNextSection'

/**
 * Four adjoining sections of 300 px. At scrollTop 0 and height 345, the visible range ends at 295,
 * just before the second one.
 */
const sections = [0, 300, 600, 900].map(top => ({ top, bottom: top + 300 }))

// scrollTop, clientHeight, index of the section after the last visible one
test.each([
  ['at the top', 0, 500, 2],
  ["a section of which less than 50 px are visible doesn't count", 0, 345, 1],
  ['scrolled', 350, 500, 3],
  ['the last section is visible, and stays the next one', 700, 500, 3],
  ['no section starts or ends in the visible area', 310, 200, undefined],
])('finds the next section: %s', (_, scrollTop, clientHeight, nextIndex) =>
  expect(findNextSection(sections, scrollTop, clientHeight)).toBe(nextIndex),
)

test('a single section has no next one', () => expect(findNextSection(sections.slice(0, 1), 0, 500)).toBeUndefined())
