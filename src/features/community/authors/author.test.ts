import { expect, test } from 'vitest'
import { formatPreciseCount, readAuthor } from './author'

test.each([
  [0, '0'],
  [-3, '0'],
  [9999, '9999'],
  [10_000, '1.00万'],
  [12_345, '1.23万'],
])('formats %i as %s', (count, text) => expect(formatPreciseCount(count)).toBe(text))

const user = { uid: 8, nickname: '林晚舟', avatar: '', count_content: 3, count_fans: 15_000 }

// In search results (`author`), `is_fans` means that the viewer follows the author. In the list of followed authors
// (`focus`), it means that the viewer has unfollowed them. In the list of followers (`fans`), `is_start` means that the
// viewer follows them.
test.each([
  { author: user, is_fans: true },
  { focus: user, is_fans: false },
  { fans: user, is_start: true },
])('reads that the viewer follows the author: %o', row =>
  expect(readAuthor(row)).toMatchObject({ uid: '8', followed: true }),
)

test('shows a deleted account as a row without an id', () => {
  expect(readAuthor({ fans: undefined, is_start: false })).toMatchObject({
    uid: '',
    name: '用户已注销',
    followed: false,
  })
})
