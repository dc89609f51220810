import { expect, test } from 'vitest'
import type { SupplyQuoteRecord } from '@/api/supply'
import { describeQuote, getQuoterGreeting, readQuote } from './quotes'

const me = { ids: [7, 'u7'], names: ['何以川'] }
const quote = {
  quote_uid: 9,
  price: '214800',
  quantity: '10',
  exchange_time: '交付一周',
  remark: '',
  user: { nickname: '陈屿', avatar: '/a.webp' },
}

test('formats a quote for the owner of the inquiry, and the first message to its sender', () => {
  const receivedQuote = readQuote(quote, 0, me)
  expect(receivedQuote).toMatchObject({
    id: 'quote_0',
    userId: '9',
    isMine: false,
    name: '陈屿',
    price: '214,800',
    quantity: '10',
    delivery: '1周',
  })
  expect(describeQuote(receivedQuote)).toBe('数量 10 / 1 周交付')
  expect(describeQuote(receivedQuote, { compact: true })).toBe('数量 10 · 1周交付')
  expect(getQuoterGreeting(receivedQuote, { model: 'H100', category: 'GPU', quantity: '2台' })).toBe(
    '您好，已收到您对H100的报价：214,800，可供数量：10；我方需求数量：2台。期待与您进一步沟通！',
  )
})

const quoteWithoutId = { ...quote, quote_uid: undefined, user: { nickname: '何以川' } }

test.each<[string, SupplyQuoteRecord, boolean]>([
  ['the server says that it is', { ...quote, is_mine: 1 }, true],
  ["the server says that it isn't", { ...quote, quote_uid: 7, is_mine: 0 }, false],
  ["the user's id", { ...quote, quote_uid: 'u7' }, true],
  ['the same name with another id', { ...quoteWithoutId, quote_uid: 9 }, false],
  ['the same name without an id', quoteWithoutId, true],
])("recognizes the user's own quote: %s", (_, record, isMine) => {
  expect(readQuote(record, 0, me).isMine).toBe(isMine)
})
