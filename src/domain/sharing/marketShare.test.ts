/*
 * Follows a listing through the single stored slot between two pages: the builders fill it and
 * return an address, and `consumeMarketShareChatSnapshot` reads and empties it. The order of the
 * calls within a test therefore matters.
 */
import { beforeEach, expect, test } from 'vitest'
import { storage } from '@/platform/storage'
import {
  buildMarketContactChatUrl,
  buildMarketShareChatUrl,
  consumeMarketShareChatSnapshot,
  MARKET_SHARE_CHAT_SNAPSHOT_KEY,
} from './marketShare'

const listing = { uuid: 12, spId: 101, type: 1, title: 'H100 整机', price: 0 }
beforeEach(() => storage.remove(MARKET_SHARE_CHAT_SNAPSHOT_KEY))

test('passes a listing once to the chat with its owner', () => {
  expect(buildMarketContactChatUrl(listing)).toBe('/pages/chat/customer_list/chat?uid=12&uuid=12&marketShare=1')
  const query = { uuid: '12', marketShare: '1' }
  // Without `marketShare` the function returns before it touches the slot, so the next call still
  // finds the listing.
  expect(consumeMarketShareChatSnapshot({ uuid: '12' })).toBeUndefined() // the chat was opened without a listing
  expect(consumeMarketShareChatSnapshot(query)).toEqual(listing)
  expect(consumeMarketShareChatSnapshot(query)).toBeUndefined()
})

test("a stored listing isn't passed to a chat with another user", () => {
  buildMarketContactChatUrl(listing)
  expect(consumeMarketShareChatSnapshot({ uuid: '15', marketShare: '1' })).toBeUndefined()
  // The owner is 12 and the chat is with 15: the listing is removed even though it isn't handed
  // over.
  expect(storage.get(MARKET_SHARE_CHAT_SNAPSHOT_KEY)).toBeUndefined()
})

test('rejects a listing without an owner and stores nothing; ignores malformed stored data', () => {
  expect(() => buildMarketContactChatUrl({ ...listing, uuid: ' ' })).toThrow('market contact uuid is unavailable')
  expect(storage.get(MARKET_SHARE_CHAT_SNAPSHOT_KEY)).toBeUndefined()
  storage.set(MARKET_SHARE_CHAT_SNAPSHOT_KEY, ['broken'])
  // This query has no `uuid`, so the owner isn't compared and the array itself must be rejected.
  expect(consumeMarketShareChatSnapshot({ marketShare: '1' })).toBeUndefined()
})

test('passes a listing to the page where the user chooses a chat', () => {
  expect(buildMarketShareChatUrl(listing)).toBe('/pages/share/sharechat?marketShare=1')
  expect(consumeMarketShareChatSnapshot({ marketShare: '1' })).toEqual(listing)
})
