import { expect, test } from 'vitest'
import { readCard } from '@/domain/cards/card'
import { describeRow, sortNewestFirst } from './describeRow'

const viewer = { id: 7, isRemoved: false, isPrivate: false }

const createCard = (card_type: string, fields: object = {}) =>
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
      ...fields,
    },
  })

test('an inquiry can be quoted on, and says how many users have done so', () => {
  expect(describeRow(createCard('inquiry'), viewer)).toMatchObject({
    title: 'GPU/H100',
    button: { text: '我要报价', action: 'quote', isUrgent: true },
  })
  const quotedInquiry = createCard('inquiry', { quote_count: 3 })
  expect(describeRow(quotedInquiry, viewer).button).toMatchObject({ text: '有3人报价', action: 'quote' })
})

test("the user's own inquiry is labelled, and can't be quoted on", () => {
  expect(describeRow(createCard('inquiry', { user_id: 7 }), viewer)).toMatchObject({
    ownLabel: '我的询价',
    button: { text: '0 人报价', action: 'look' },
  })
})

test('a purchase leads to its owner, and its title names the category once', () => {
  expect(describeRow(createCard('purchase', { market_product_name: 'GPU H100' }), viewer)).toMatchObject({
    title: 'GPU H100',
    button: { text: '去联系', action: 'contact' },
  })
})

test('a former member can only look at a product', () => {
  const { button } = describeRow(createCard('product'), { ...viewer, isRemoved: true })
  expect(button).toEqual({ text: '查看', action: 'look' })
})

test('sorts cards by time, newest first, and those without a time last', () => {
  const cards = [0, 1_750_000_000, 1_760_000_000, 0].map((sent_at, card_id) => readCard({ card_id, sent_at }))
  expect(sortNewestFirst(cards).map(({ cardId }) => cardId)).toEqual([2, 1, 0, 3])
})
