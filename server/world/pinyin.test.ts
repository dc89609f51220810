import { expect, test } from 'vitest'
import { getPinyinInitial } from './pinyin'

test('the first characters of a letter don\'t belong to the one before', () => {
  expect([...'吖咑丌呣喔'].map(getPinyinInitial)).toEqual([...'ADJMO'])
})
