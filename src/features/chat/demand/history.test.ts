import { expect, test } from 'vitest'
import { readCard } from '@/domain/cards/card'
import { readCounts } from './counts'
import { describeRow, newestFirst } from './history'

const viewer = { id: 7, isRemoved: false, isPrivate: false }
const rowOf = (card_type: string, payload: object, seenBy = viewer) => describeRow(readCard({
  card_type,
  card_payload: { card_type, card_id: 1, entry_id: 1, entry_revision: 1, entry_status: 'active', card_status: 'active', user_id: 8, market_category_name: 'GPU', market_product_name: 'H100', ...payload },
}), seenBy)

test.each([
  ['an inquiry without quotes', 'inquiry', {}, viewer, { title: 'GPU/H100', end: { text: '我要报价', action: 'quote', isUrgent: true } }],
  ['an inquiry that others have quoted', 'inquiry', { quote_count: 3 }, viewer, { end: { text: '有3人报价', action: 'quote' } }],
  ['one\'s own inquiry', 'inquiry', { user_id: 7 }, viewer, { own: '我的询价', end: { text: '0 人报价', action: 'look' } }],
  ['a purchase', 'purchase', { market_product_name: 'GPU H100' }, viewer, { title: 'GPU H100', end: { text: '去联系', action: 'contact' } }],
  ['a product for who isn\'t in the group any more', 'product', {}, { ...viewer, isRemoved: true }, { end: { text: '查看', action: 'look' } }],
])('the row of %s', (_, type, payload, seenBy, row) => {
  expect(rowOf(type, payload, seenBy)).toMatchObject(row)
})

test('cards stand by their time, the newest first', () => {
  const cards = [0, 1_750_000_000, 1_760_000_000, 0].map((sent_at, card_id) => readCard({ card_id, sent_at }))
  expect(newestFirst(cards).map(({ cardId }) => cardId)).toEqual([2, 1, 0, 3])
})

test.each([
  [{ inquiry: 3, purchase: 2 }, { inquiry: 3, purchase: 2, product: 0 }],
  [{}, undefined],
])('the counts in %o', (data, counts) => {
  if (counts) expect(readCounts(data)).toMatchObject(counts)
  else expect(readCounts(data)).toBeUndefined()
})
