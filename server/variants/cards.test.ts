import { findDifferentPaths, variants } from '.'
import { expect, test } from 'vitest'
import type { MessagePage } from '@/api/chats'
import { readFrame } from '@/api/frames'
import type { Fields } from '@/api/parameters'
import { readCard, readCardUpdate } from '@/domain/cards/card'
import { readCounts } from '@/features/chat/groupCards/counts'
import { createTestClient } from '../createTestClient'
import { startServer } from '../index'
import cards from './cards'

const server = await startServer({ quiet: true })
const call = createTestClient(server, server.world.signIn(server.world.person('何以川')).token)
const { data } = await call('GET', 'chat/group/message/list?group_id=8&limit=1000')
const cardReplies = await Promise.all(['v2/list?group_id=8&type=all', 'v2/entry/detail?entry_id=20', 'detail?id=9001'].map(async (path) => {
  return { endpoint: `get chat/group/supply/${path.replace(/\?.*/, '')}`, reply: (await call('GET', `chat/group/supply/${path}`)).data }
}))
await server.close()

/** The visible fields of a page's cards. Ids may be numbers or strings. */
const readCards = ({ list }: MessagePage) => list.filter(({ msn_type }) => Number(msn_type) >= 20).map((message) => {
  const { payload: _, ...card } = readCard(message)
  return { ...card, publisher: { ...card.publisher, id: String(card.publisher.id) }, cardId: String(card.cardId), entryId: String(card.entryId), expiresAt: Math.floor(card.expiresAt / 1000) }
})

/** Variants are other forms in which the company's servers send a reply. The app must read the same from all of them. */
const messageVariants = variants.filter(({ call, variant }) => call === 'chat/group/message/list' && /card|owner|the status/.test(variant))

test.each(messageVariants)('a card in a message: $variant', ({ change, variant }) => {
  const expected = readCards(structuredClone(data) as MessagePage)
  expect(expected.length).toBeGreaterThan(10)
  const cards = readCards(change(structuredClone(data)) as MessagePage)
  // This variant adds a row to the cards.
  if (variant.includes('besides')) expect(cards.flatMap(({ rows }) => rows)).toContainEqual({ label: '交货地', value: '上海' })
  else expect(cards).toEqual(expected)
})

const frameVariants = (cards as { frame?: string, variant: string, change: (data: unknown) => unknown }[]).filter(({ frame }) => frame)

const frameData: Record<string, Fields> = {
  supply_card_v2_update: { group_id: 8, log_id: 614, card: { card_type: 'inquiry', card_id: 1, entry_id: 1, entry_revision: 3, entry_status: 'closed', card_status: 'active', summary: [{ label: '数量', value: '2台' }] } },
  supply_stats: { group_id: 8, inquiry: 3, demand: 2, product: 1 },
}

test.each(frameVariants)('a frame $frame: $variant', ({ frame, change, variant }) => {
  const read = (data: unknown) => {
    const payload = readFrame(frame, data) as Fields
    if (frame !== 'supply_stats') return { ...readCard(readCardUpdate(payload)!), payload: 0 }
    return { group: variant === 'no group' ? 0 : payload.group_id, ...readCounts(payload) }
  }
  // Ids may be numbers or strings.
  const json = JSON.stringify(read(change(structuredClone(frameData[frame!])))).replace(/"(\d+)"(?!:)/g, '$1')
  expect(JSON.parse(json)).toEqual(read(structuredClone(frameData[frame!])))
})

/** The app combines several records of these replies, which the general test doesn't support. */
const replies = cardReplies.flatMap(({ endpoint, reply }) => variants.filter(({ call }) => endpoint === `get ${call}`).map(variant => ({ ...variant, endpoint, reply })))

test.each(replies)('$endpoint: $variant', ({ endpoint, reply, ...variant }) => {
  // Cards read their publisher from either record. Lists don't need a total to find their end.
  expect(findDifferentPaths(variant, endpoint, reply).map(path => path.join('.')).filter(path => !/total|has_more|publisher|user$/.test(path))).toEqual([])
})
