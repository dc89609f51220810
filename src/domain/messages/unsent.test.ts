import { expect, test } from 'vitest'
import { userStorage } from '@/session/userStorage'
import type { Chat } from './chat'
import { getUnsentFiles, getLostMessages, storeUnsentContent, loadUnsentContent } from './unsent'

const chat: Chat = { kind: 'group', group_id: 12 }
const draft = { type: 1, content: '写到一半' }
/** An undelivered message. `behind` is the id of the message above it. Its echo has a higher id than `after`. */
const createMessage = (content: string) => ({
  key: content,
  type: 1,
  content,
  time: 1,
  behind: 0,
  after: 0,
  undelivered: true,
})

test("two windows with the same chat keep each other's unsent messages", () => {
  const initial = loadUnsentContent(chat)
  const firstWindow = { draft, copies: [createMessage('两台')] }
  const secondWindow = { copies: [createMessage('三台')] }
  // The last argument is what the same window has last read or written.
  storeUnsentContent(chat, firstWindow, initial)
  storeUnsentContent(chat, secondWindow, initial)
  expect(loadUnsentContent(chat)).toEqual({ draft, copies: [createMessage('两台'), createMessage('三台')] })

  // The first message has arrived. The second window still shows it, but must not restore it. That window has also
  // deleted the draft and changed `after`.
  const both = loadUnsentContent(chat)
  storeUnsentContent(chat, { draft, copies: [] }, firstWindow)
  storeUnsentContent(chat, { copies: both.copies.map(copy => ({ ...copy, after: 7 })) }, both)
  expect(loadUnsentContent(chat)).toEqual({ copies: [{ ...createMessage('三台'), after: 7 }] })
})

test('reads the valid entries that an earlier app version has stored', () => {
  userStorage('chat_unsent').set({
    null: null,
    text: '你好',
    empty: { draft: null, copies: null },
    broken: {
      draft: { type: 1, content: '@', mentions: [null] },
      copies: [null, { content: 5 }, { type: 1, content: '@', mentions: {}, undelivered: true }],
    },
    '["group","12"]': { draft, copies: [{ type: 1, content: '旧', time: 1, after: 5, undelivered: true }] },
  })
  expect([...getLostMessages().keys()]).toEqual(['["group","12"]']) // its message is undelivered
  expect(getUnsentFiles()).toEqual([])
  expect(loadUnsentContent(chat)).toMatchObject({ draft, copies: [{ content: '旧' }] })
})
