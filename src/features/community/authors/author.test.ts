import { expect, test } from 'vitest'
import { preciseCount, readAuthor } from './author'

test.each([[0, '0'], [-3, '0'], [9999, '9999'], [10_000, '1.00万'], [12_345, '1.23万']])('%i is told as %s', (count, text) => expect(preciseCount(count)).toBe(text))

const person = { uid: 8, nickname: '林晚舟', avatar: '', count_content: 3, count_fans: 15_000 }

test.each([{ author: person, is_fans: true }, { focus: person, is_fans: false }, { fans: person, is_start: true }])('whom the viewer follows: %o', row =>
  expect(readAuthor(row)).toMatchObject({ uid: '8', followed: true }))

test('who has left is still a row', () => {
  expect(readAuthor({ fans: undefined, is_start: false })).toMatchObject({ uid: '', name: '用户已注销', followed: false })
})
