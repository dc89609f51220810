import { expect, test } from 'vitest'
import { readContact } from './contact'

test.each([[80, 4], ['4.5', 5], [7, 0], [-2, 0], ['好', 0], ['', 0]])('a reliability of %j is %i stars', (reliability_score, stars) => {
  expect(readContact({ contact_uid: 8, reliability_score })?.reliability).toBe(stars)
})

test('marks come as texts, records and lists, and each counts once', () => {
  expect(readContact({ contact_uid: 8, tags: '内存，显卡、维修' })?.tags).toEqual(['内存', '显卡', '维修'])
  expect(readContact({ uuid: 8, tags: [{ tag_name: '内存' }, { tag_name: '内存' }, '显卡 内存'] })?.tags).toEqual(['内存', '显卡'])
  expect(readContact({ tags: '内存' })).toBeUndefined()
})
