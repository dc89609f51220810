import { expect, test } from 'vitest'
import { makeUniform } from './uniformReply'

test.each([
  ['flags and counts', { paid: '1', is_new: true, stock: '20', status: '-1' }, { paid: 1, is_new: 1, stock: 20, status: -1 }],
  ['words among them', { status: 'paid', type: 'weixin' }, undefined],
  ['yes and no', { is_liked: '0', can_quote: 1, has_more: 'true' }, { is_liked: false, can_quote: true, has_more: true }],
  ['lists', { list: null, images: [], order: { order_product: null } }, { list: [], images: [], order: { order_product: [] } }],
  ['what was left empty', { total_num: null, desc: null, uid: null, price: null }, { total_num: 0, desc: '', uid: null, price: null }],
  ['rows that are missing', { list: [null, { id: 1 }], prices: [null, 2] }, { list: [{ id: 1 }], prices: [null, 2] }],
  ['times', { stop_time: '2026-06-17 09:38:00', pay_time: 1781660280 }, { stop_time: 1781660280, pay_time: '2026-06-17 09:38:00' }],
  ['endless texts', { title: 'GPU'.repeat(200), content: 'x'.repeat(400) }, { title: `${'GPU'.repeat(100)}…`, content: 'x'.repeat(400) }],
  ['what looks like markup, but is a name or an introduction', { title: '<p'.repeat(200), group_intro: '[1'.repeat(20_000), content: '<p>'.repeat(10_000) }, { title: `${'<p'.repeat(150)}…`, group_intro: `${'[1'.repeat(10_000)}…`, content: '<p>'.repeat(10_000) }],
  ['ids, codes, phone numbers and sums', { order_id: '7', product_code: '007', phone: '13800138000', price: '9.90', uid: 7 }, undefined],
])('%s', (_, written, read) => {
  expect(makeUniform(structuredClone(written))).toEqual(read ?? written)
})
