import { expect, test } from 'vitest'
import { readCard } from '@/domain/cards/card'
import { readCounts } from './counts'
import { describeRow, sortNewestFirst } from './describeRow'

const viewer = { id: 7, isRemoved: false, isPrivate: false }
const describeCard = (card_type: string, payload: object, seenBy = viewer) =>
  describeRow(
    readCard({
      card_type,
      card_payload: {
        card_type,
        card_id: 1,
        entry_id: 1,
        entry_revision: 1,
        entry_status: 'active',
        card_status: 'active',
        user_id: 8,
        market_category_name: 'GPU',
        market_product_name: 'H100',
        ...payload,
      },
    }),
    seenBy,
  )

test.each([
  [
    'an inquiry without quotes',
    'inquiry',
    {},
    viewer,
    { title: 'GPU/H100', button: { text: '我要报价', action: 'quote', isUrgent: true } },
  ],
  [
    'an inquiry that others have quoted',
    'inquiry',
    { quote_count: 3 },
    viewer,
    { button: { text: '有3人报价', action: 'quote' } },
  ],
  [
    "the user's own inquiry",
    'inquiry',
    { user_id: 7 },
    viewer,
    { ownLabel: '我的询价', button: { text: '0 人报价', action: 'look' } },
  ],
  [
    'a purchase whose model includes the category',
    'purchase',
    { market_product_name: 'GPU H100' },
    viewer,
    { title: 'GPU H100', button: { text: '去联系', action: 'contact' } },
  ],
  [
    'a product, for a former member',
    'product',
    {},
    { ...viewer, isRemoved: true },
    { button: { text: '查看', action: 'look' } },
  ],
])('describes the row of %s', (_, type, payload, seenBy, row) => {
  expect(describeCard(type, payload, seenBy)).toMatchObject(row)
})

test('sorts cards by time, newest first, and those without a time last', () => {
  const cards = [0, 1_750_000_000, 1_760_000_000, 0].map((sent_at, card_id) => readCard({ card_id, sent_at }))
  expect(sortNewestFirst(cards).map(({ cardId }) => cardId)).toEqual([2, 1, 0, 3])
})

test.each([
  [
    { inquiry: 3, purchase: 2 },
    { inquiry: 3, purchase: 2, product: 0 },
  ],
  [{}, undefined],
])('reads the counts from %o', (data, counts) => {
  if (counts) expect(readCounts(data)).toMatchObject(counts)
  else expect(readCounts(data)).toBeUndefined()
})
