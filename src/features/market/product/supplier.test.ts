import { expect, test } from 'vitest'
import { readSuppliers } from './supplier'

test.each([
  [{ name: '陈屿', quote_price: 12_500, uid: 9 }, { name: '陈屿', badge: '个', price: '12,500', isAmount: true, ask: undefined }],
  [{ quote_price: '800', identity_type: 'Company' }, { name: '匿名报价', badge: '商', price: '800' }],
  [{ quote_type: 'private_chat', user: { id: 3, uuid: 12 } }, { price: '立即咨询', isAmount: false, ask: '12' }],
  [{ quote_display: ' 立即咨询 ' }, { price: '立即咨询', ask: undefined }],
  [{ quote_display: '面议', is_merchant: 1, identity_label: '厂' }, { price: '面议', badge: '厂', isAmount: false }],
])('the quote %j reads as %j', (row, supplier) => {
  expect(readSuppliers([row])[0]).toMatchObject(supplier)
})
