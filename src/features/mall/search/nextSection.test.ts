/*
 * Checks the index of the next section while scrolling through four sections of equal height.
 */
import { expect, test } from 'vitest'
import { nextSection } from './nextSection'

/**
 * Neighbours share an edge: at offset 350 and height 500, the edge at 600 lies within 350 to 800.
 */
const sections = [0, 300, 600, 900].map(top => ({ top, bottom: top + 300 }))

test.each([
  ['at the top', 0, 500, 2],
  ['a section that only peeks in doesn\'t count', 0, 345, 1],
  ['scrolled', 350, 500, 3],
  ['the last one is in sight: the one before it still names it', 700, 500, 3],
  ['nothing begins or ends in sight', 310, 200, undefined],
])('%s', (_, offset, height, next) => expect(nextSection(sections, offset, height)).toBe(next))

test('with one section there is nowhere to go', () => expect(nextSection(sections.slice(0, 1), 0, 500)).toBeUndefined())
