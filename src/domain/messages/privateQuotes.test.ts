import { expect, test } from 'vitest'
import { getStoredPrivateQuotes, storePrivateQuote, storePrivateQuotes } from './privateQuotes'

test.each([
  ['a phone that was offline', 1000, 1000],
  ['a new phone, where the user has missed nothing', 0, undefined],
])('unread quotes on %s', (_, at, missedSince) => {
  storePrivateQuotes({ version: 0, unread: 0, at, quoters: {} })
  storePrivateQuote({ version: 9, unreadCount: 5, sourceType: 'v2', groupId: '8', postId: '' } as Parameters<typeof storePrivateQuote>[0])
  expect(getStoredPrivateQuotes().missedSince).toBe(missedSince)
})
