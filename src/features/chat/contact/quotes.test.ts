import { expect, test } from 'vitest'
import type { UserQuoteRecord } from '@/api/supply'
import { readQuoteRecords } from './quotes'

test('reads quotes, also without a title, a numeric price or a date', () => {
  const records = [
    { id: 3, title: 'H100', price: '1,980,000', created_at: 1_750_000_000 },
    { id: 4, title: '内存', price: '¥1480 含税', created_at: 1_714_572_000 },
    { title: '', price: '三万左右', created_at: '昨天' as never },
    { title: '', price: '' },
  ] as UserQuoteRecord[]
  expect(readQuoteRecords(records)).toEqual([
    { id: 3, title: 'H100', price: '¥1,980,000', date: '2025-06-15' },
    { id: 4, title: '内存', price: '¥1480 含税', date: '2024-05-01' },
    { id: 'quote 2', title: '报价记录', price: '三万左右', date: '昨天' },
    { id: 'quote 3', title: '报价记录', price: '面议', date: '' },
  ])
})
