import { findDifferentPaths, variants } from '.'
import { expect, test } from 'vitest'
import type { MessagePage } from '@/api/chats'
import { readFrame } from '@/api/frames'
import type { Fields } from '@/api/parameters'
import { readCard, readUpdate } from '@/domain/cards/card'
import { readCounts } from '@/features/chat/demand/counts'
import { createTestClient } from '../createTestClient'
import { startServer } from '../index'
import cards from './cards'

const server = await startServer({ quiet: true })
const call = createTestClient(server, server.world.signIn(server.world.person('何以川')).token)
const { data } = await call('GET', 'chat/group/message/list?group_id=8&limit=1000')
const flat = await Promise.all(['v2/list?group_id=8&type=all', 'v2/entry/detail?entry_id=20', 'detail?id=9001'].map(async (address) => {
  return { address: `get chat/group/supply/${address.replace(/\?.*/, '')}`, reply: (await call('GET', `chat/group/supply/${address}`)).data }
}))
await server.close()

/** The visible fields of a page's cards. Ids may be numbers or texts. */
const readCards = ({ list }: MessagePage) => list.filter(({ msn_type }) => Number(msn_type) >= 20).map((message) => {
  const { payload: _, ...card } = readCard(message)
  return { ...card, publisher: { ...card.publisher, id: String(card.publisher.id) }, cardId: String(card.cardId), entryId: String(card.entryId), expiresAt: Math.floor(card.expiresAt / 1000) }
})

const forms = variants.filter(({ call, variant }) => call === 'chat/group/message/list' && /card|owner|the status/.test(variant))

test.each(forms)('a card in a message: $variant', ({ change, variant }) => {
  const expected = readCards(structuredClone(data) as MessagePage)
  expect(expected.length).toBeGreaterThan(10)
  const cards = readCards(change(structuredClone(data)) as MessagePage)
  if (variant.includes('besides')) expect(cards.flatMap(({ rows }) => rows)).toContainEqual({ label: '交货地', value: '上海' })
  else expect(cards).toEqual(expected)
})

const frames = (cards as { frame?: string, variant: string, change: (data: unknown) => unknown }[]).filter(({ frame }) => frame)

const frameData: Record<string, Fields> = {
  supply_card_v2_update: { group_id: 8, log_id: 614, card: { card_type: 'inquiry', card_id: 1, entry_id: 1, entry_revision: 3, entry_status: 'closed', card_status: 'active', summary: [{ label: '数量', value: '2台' }] } },
  supply_stats: { group_id: 8, inquiry: 3, demand: 2, product: 1 },
}

test.each(frames)('a frame $frame: $variant', ({ frame, change, variant }) => {
  const read = (data: unknown) => {
    const told = readFrame(frame, data) as Fields
    return frame === 'supply_stats' ? { group: variant === 'no group' ? 0 : told.group_id, ...readCounts(told) } : { ...readCard(readUpdate(told)!), payload: 0 }
  }
  const form = JSON.stringify(read(change(structuredClone(frameData[frame!])))).replace(/"(\d+)"(?!:)/g, '$1')
  expect(JSON.parse(form)).toEqual(read(structuredClone(frameData[frame!])))
})

/** The app combines several records of these replies, which the general test doesn't support. */
const replies = flat.flatMap(({ address, reply }) => variants.filter(({ call }) => address === `get ${call}`).map(variant => ({ ...variant, address, reply })))

test.each(replies)('$address: $variant', ({ address, reply, ...variant }) => {
  // Cards read their publisher from either record. Lists don't need a total to find their end.
  expect(findDifferentPaths(variant, address, reply).map(path => path.join('.')).filter(path => !/total|has_more|publisher|user$/.test(path))).toEqual([])
})
