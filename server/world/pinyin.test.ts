/*
 * Checks five characters that stand exactly on the lower bound of their letter's range.
 */
import { expect, test } from 'vitest'
import { getPinyinInitial } from './pinyin'

test('the first character of a letter in pinyin order belongs to this letter, not to the one before', () => {
  expect([...'吖咑丌呣喔'].map(getPinyinInitial)).toEqual([...'ADJMO'])
})
