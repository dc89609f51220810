import { expect, test } from 'vitest'
import { readQuoteRecords } from './quotes'

test('offers come in many shapes', () => {
  const records = readQuoteRecords({ data: { list: [
    { id: 3, title: 'H100', price: '1,980,000', created_at: 1_750_000_000 },
    { quoteId: 4, supply: { goods_name: '内存' }, quote_price: '¥1480 含税', create_time: '2024-05-01 22:00' },
    { amount: '三万左右', quote_time: '昨天' },
    '坏的',
  ] } })
  expect(records).toEqual([
    { id: 3, title: 'H100', price: '¥1,980,000', date: '2025-06-15' },
    { id: 4, title: '内存', price: '¥1480 含税', date: '2024-05-01' },
    { id: 'quote 2', title: '报价记录', price: '三万左右', date: '昨天' },
  ])
  expect(readQuoteRecords([{}])[0]).toMatchObject({ price: '面议', date: '' })
})
