import { findDifferentPaths, variants } from '.'
import { expect, test } from 'vitest'
import type { MessagePage } from '@/api/chats'
import { readFrame } from '@/api/frames'
import type { Fields } from '@/api/parameters'
import { readCard, readCardUpdate } from '@/domain/cards/card'
import { readCounts } from '@/features/chat/groupCards/counts'
import { createTestClient } from '../createTestClient'
import { startServer } from '../index'
import cardVariants from './cards'

const server = await startServer({ quiet: true })
const callServer = createTestClient(server, server.world.signIn(server.world.person('何以川')).token)
const { data: messagePage } = await callServer('GET', 'chat/group/message/list?group_id=8&limit=1000')
/** Replies with the group's cards, with one entry of a current card, and with a legacy card (9001). */
const cardReplies = await Promise.all(
  ['v2/list?group_id=8&type=all', 'v2/entry/detail?entry_id=20', 'detail?id=9001'].map(async path => {
    return {
      endpoint: `get chat/group/supply/${path.replace(/\?.*/, '')}`,
      reply: (await callServer('GET', `chat/group/supply/${path}`)).data,
    }
  }),
)
await server.close()

/** Messages from this type on are cards: 20 to 22 legacy ones, 23 to 25 current ones. */
const FIRST_CARD_TYPE = 20

/**
 * The visible fields of the cards in a page of messages. `payload`, the raw record, differs. Ids may be numbers or
 * strings, and end times may lack the milliseconds.
 */
const readCards = ({ list }: MessagePage) =>
  list
    .filter(({ msn_type }) => Number(msn_type) >= FIRST_CARD_TYPE)
    .map(message => {
      const { payload: _, ...card } = readCard(message)
      return {
        ...card,
        publisher: { ...card.publisher, id: String(card.publisher.id) },
        cardId: String(card.cardId),
        entryId: String(card.entryId),
        expiresAt: Math.floor(card.expiresAt / 1000),
      }
    })

/**
 * Variants are other forms in which the company's servers send a reply. The app must read the same from all of them.
 * Those that concern cards are found by the words of their descriptions.
 */
const messageVariants = variants.filter(
  ({ call, variant }) => call === 'chat/group/message/list' && /card|owner|the status/.test(variant),
)

test.each(messageVariants)('a card in a message: $variant', ({ change, variant }) => {
  const expected = readCards(structuredClone(messagePage) as MessagePage)
  expect(expected.length).toBeGreaterThan(10)
  const cards = readCards(change(structuredClone(messagePage)) as MessagePage)
  // The variant "older cards have a row besides their fields" adds this row.
  if (variant.includes('besides'))
    expect(cards.flatMap(({ rows }) => rows)).toContainEqual({ label: '交货地', value: '上海' })
  else expect(cards).toEqual(expected)
})

const frameVariants = (
  cardVariants as { frame?: string; variant: string; change: (data: unknown) => unknown }[]
).filter(({ frame }) => frame)

const frameData: Record<string, Fields> = {
  supply_card_v2_update: {
    group_id: 8,
    log_id: 614,
    card: {
      card_type: 'inquiry',
      card_id: 1,
      entry_id: 1,
      entry_revision: 3,
      entry_status: 'closed',
      card_status: 'active',
      summary: [{ label: '数量', value: '2台' }],
    },
  },
  supply_stats: { group_id: 8, inquiry: 3, demand: 2, product: 1 },
}

test.each(frameVariants)('a frame $frame: $variant', ({ frame, change, variant }) => {
  const read = (data: unknown) => {
    const payload = readFrame(frame, data) as Fields
    // The payload is the raw record, which differs.
    if (frame !== 'supply_stats') return { ...readCard(readCardUpdate(payload)!), payload: 0 }
    // The variant "no group" leaves out the group's id, so only the counts are compared.
    return { group: variant === 'no group' ? 0 : payload.group_id, ...readCounts(payload) }
  }
  // Ids may be numbers or strings.
  const json = JSON.stringify(read(change(structuredClone(frameData[frame!])))).replace(/"(\d+)"(?!:)/g, '$1')
  expect(JSON.parse(json)).toEqual(read(structuredClone(frameData[frame!])))
})

/** The variants of each of the `cardReplies`. */
const replyVariants = cardReplies.flatMap(({ endpoint, reply }) =>
  variants.filter(({ call }) => endpoint === `get ${call}`).map(variant => ({ ...variant, endpoint, reply })),
)

test.each(replyVariants)('$endpoint: $variant', ({ endpoint, reply, ...variant }) => {
  const differentFields = findDifferentPaths(variant, endpoint, reply).map(path => path.join('.'))
  // `readCard` takes the publisher from `publisher` or `user`, so one of them may differ. Lists don't need a total to
  // find their end.
  const isOptional = (field: string) => /total|has_more|publisher|user$/.test(field)
  // The app needs all other fields of a card, so no variant may leave one out. `variants.test.ts` allows that.
  expect(differentFields.filter(field => !isOptional(field))).toEqual([])
})
