/*
 * Checks how `readContact` converts scores to stars and reduces tags to distinct names.
 */
import { expect, test } from 'vitest'
import { readContact } from './contact'

// Scores above 5 are percentages.
test.each([
  [80, 4],
  [4.5, 5],
  [7, 0],
  [-2, 0],
  [undefined, 0],
])('shows a reliability of %j as %i stars', (reliability_score, stars) => {
  // 80 / 20 gives 4, while 7 / 20 = 0.35 rounds to 0.
  expect(readContact({ contact_uid: 8, reliability_score }).reliability).toBe(stars)
})

test('shows each tag once', () => {
  // Id 1 has two names, of which the first stays; 内存 comes both without an id and with id 2.
  const tags = [
    { tag_id: 1, tag_name: 'RTX 4090' },
    { tag_id: 1, tag_name: '显卡' },
    { tag_name: '内存' },
    { tag_id: 2, tag_name: '内存' },
  ]
  expect(readContact({ contact_uid: 8, tags }).tags).toEqual(['RTX 4090', '内存'])
})
