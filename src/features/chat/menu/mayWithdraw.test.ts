import { expect, test } from 'vitest'
import type { Message } from '@/domain/messages/message'
import { mayWithdraw, rememberEchoTime } from './mayWithdraw'

const now = 1_750_000_000
const message = { key: '5', id: 5, kind: 'text', isOwn: true, time: now - 120 } as Message

test.each<[string, object, boolean]>([
  ["the user's own message", {}, true],
  ["another user's message", { isOwn: false }, false],
  ['a message that is older than two minutes', { time: now - 121 }, false],
  ['a message without a time', { time: 0 }, false],
  ["a message that the server hasn't confirmed", { id: undefined }, false],
  ['a system notice', { kind: 'notice' }, false],
])('%s can be withdrawn: $2', (_, change, expected) => {
  expect(mayWithdraw({ ...message, ...change } as Message, now * 1000 + 999)).toBe(expected) // only whole seconds count
})

test("counts the two minutes from the confirmation if the message's own time is off", () => {
  const misdated = { ...message, id: 6, time: now - 600 }
  rememberEchoTime(misdated, now * 1000)
  for (const seconds of [0, 120]) expect(mayWithdraw(misdated, (now + seconds) * 1000)).toBe(true)
  expect(mayWithdraw(misdated, (now + 121) * 1000)).toBe(false)
})
