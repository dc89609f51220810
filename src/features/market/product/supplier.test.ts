import { expect, test } from 'vitest'
import type { MarketSupplierQuote } from '@/api/market'
import { readSuppliers } from './supplier'

const row: MarketSupplierQuote = {
  id: 1,
  name: '',
  identity_type: 'personal',
  quote_type: 'amount',
  quote_price: null,
  uuid: 0,
}

test.each<[Partial<MarketSupplierQuote>, object]>([
  // Nobody has to ask for this price, so there is no one to contact.
  [
    { name: '陈屿', quote_price: 12_500, uuid: 9 },
    { name: '陈屿', badge: '个', price: '12,500', isAmount: true, contactId: undefined },
  ],
  [
    { quote_price: 800, identity_type: 'merchant' },
    { name: '匿名报价', badge: '商', price: '800' },
  ],
  [
    { quote_type: 'private_chat', uuid: 12 },
    { price: '立即咨询', isAmount: false, contactId: '12' },
  ],
  [{ quote_display: ' 立即咨询 ' }, { price: '立即咨询', contactId: undefined }],
  [
    { quote_display: '面议', identity_type: 'merchant', identity_label: '厂' },
    { price: '面议', badge: '厂', isAmount: false },
  ],
])('reads the quote %j as %j', (fields, supplier) => {
  expect(readSuppliers([{ ...row, ...fields }])[0]).toMatchObject(supplier)
})
