import { expect, test } from 'vitest'
import { preciseCount, readAuthor } from './author'

test.each([[0, '0'], [-3, '0'], [9999, '9999'], [10_000, '1.00万'], [12_345, '1.23万']])('%i is told as %s', (count, text) => expect(preciseCount(count)).toBe(text))

test('each list tells in its own way whom the viewer follows', () => {
  const person = { uid: 8, nickname: '林晚舟', avatar: '', count_content: 3, count_fans: 15_000 }
  expect([{ author: person, is_fans: true }, { focus: person, is_fans: false }, { fans: person, is_start: true }].map(row => readAuthor(row).followed)).toEqual([true, true, true])
  expect(readAuthor({ fans: undefined, is_start: false })).toMatchObject({ uid: '', name: '用户已注销', followed: false })
})
