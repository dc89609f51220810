import { expect, test } from 'vitest'
import type { Message } from '@/domain/messages/message'
import { mayWithdraw, rememberEcho } from './useWithdrawing'

const now = 1_750_000_000
const message = { key: '5', id: 5, kind: 'text', own: true, time: now - 120 } as Message

test.each<[string, object, boolean]>([
  ['one\'s own', {}, true],
  ['somebody else\'s', { own: false }, false],
  ['one that is two minutes old', { time: now - 121 }, false],
  ['one of an unknown age', { time: 0 }, false],
  ['one that the server doesn\'t have yet', { id: undefined }, false],
  ['a line of the server\'s own', { kind: 'notice' }, false],
])('%s', (_, change, may) => {
  expect(mayWithdraw({ ...message, ...change } as Message, now * 1000 + 999)).toBe(may)
})

test('on a phone whose clock is ahead, its own time counts', () => {
  const fast = { ...message, id: 6, time: now - 600 }
  rememberEcho(fast, now * 1000)
  for (const seconds of [0, 120]) expect(mayWithdraw(fast, (now + seconds) * 1000)).toBe(true)
  expect(mayWithdraw(fast, (now + 121) * 1000)).toBe(false)
})
