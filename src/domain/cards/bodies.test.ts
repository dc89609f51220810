import { expect, test } from 'vitest'
import { buildCopyContent, buildEditBody, buildForwardBody, buildPublishBody, findChanges, matchesBody } from './bodies'
import { readCard } from './card'
import { findProblems, newForm, toForm, toTyped } from './form'
import type { CardForm } from './form'
import { readForwardOutcome } from './outcome'

const inquiry: CardForm = {
  ...newForm('inquiry'),
  category: { id: 'gpu', code: 'gpu', name: 'GPU' },
  modelText: 'H100',
  model: { id: 3, code: 'h100', name: 'H100', condition: '全新' },
  quantity: '01,000 台',
  description: ' 上海 ',
  days: 7,
}
const product: CardForm = { ...inquiry, category: { id: '4', code: '', name: 'GPU' }, price: '1.2万', tax: 'tax_included', condition: 'used', services: ['shipping', 'warranty'] }

test('a new card goes out in the words of the server', () => {
  expect(buildPublishBody('inquiry', inquiry, '12')).toEqual({
    group_id: 12,
    card_type: 'inquiry',
    market_category_code: 'gpu',
    market_category_name: 'GPU',
    market_product_code: 'h100',
    market_product_name: 'H100',
    condition_type: '全新',
    product_status: '全新',
    description: '上海',
    quantity: '1000',
    valid_days: 7,
  })
  expect(buildPublishBody('purchase', product, 12)).toEqual({ group_id: 12, card_type: 'purchase', category_pid: 4, category_id: 3, description: '上海', quantity: '1000', delivery_type: '', valid_days: 7 })
  expect(buildPublishBody('product', product, 12)).toMatchObject({ category_id: 3, tax_type: '含税', condition_type: '拆新', invoice_type: '', service_flags: ['质保', '包邮'] })
})

test.each<[string, Partial<CardForm>, object]>([
  ['nothing', { quantity: '1000', description: '上海' }, {}],
  ['the same price in other words', { price: '￥12,000元' }, {}],
  ['another price', { price: '面议' }, { price: '面议' }],
  ['the services in another order', { services: ['warranty', 'shipping'] }, {}],
  ['a service less', { services: ['shipping'] }, { service_flags: ['包邮'] }],
  ['the time', { days: 30, tax: 'tax_excluded' }, { valid_days: 30, tax_type: '未税' }],
])('of a changed card only what is new goes out: %s', (_, change, body) => {
  expect(findChanges('product', product, { ...product, ...change })).toEqual(body)
})

test('what the form can\'t express and the exact price stay as they are', () => {
  const card = readCard({ msn_type: 25, log_id: 1, group_id: 2, msn: { card_id: 5, entry_id: 6, card_type: 'product', price: '12345', condition_type: '拆机新', valid_days: 2, quantity: '40张' } })
  const form = toForm(card, 7)
  expect(form).toMatchObject({ price: '12345', condition: undefined, days: 7, quantity: '40' })
  expect(buildEditBody(card, form, { ...form, quantity: '30' })).toEqual({ card_id: 5, entry_id: 6, description: '', quantity: '30' })
})

test('a changed copy says all that the card says, in its own words where the form has none', () => {
  const card = readCard({ msn_type: 25, msn: { card_type: 'product', price: '18800', tax_type: '未税', condition_type: '拆机新', service_flags: ['质保', '上门安装'], quantity: '38张', valid_days: 3 } })
  const form = toForm(card)
  expect(buildCopyContent(card, form, { ...form, delivery: 'spot' })).toEqual({
    description: '',
    quantity: '38',
    valid_days: 3,
    source_place: '',
    price: '18800',
    tax_type: '未税',
    invoice_type: '',
    delivery_type: '现货',
    condition_type: '拆机新',
    service_flags: ['质保', '上门安装'],
  })
})

test('a copy names its source only for who doesn\'t own the card, and each group once', () => {
  const card = { cardId: 5, entryId: 6 }
  expect(buildForwardBody({ card, groupIds: [5, '5', 6], isOwner: true, days: 30 })).toEqual({ card_id: 5, group_ids: ['5', 6], valid_days: 30 })
  expect(buildForwardBody({ card, groupIds: [5], isOwner: false, days: 1, content: { quantity: '3' } })).toEqual({ card_id: 5, source_entry_id: 6, group_ids: [5], valid_days: 1, quantity: '3' })
  expect(readForwardOutcome({ failed: [{ group_id: 6, reason: '' }] }, [5, 6])).toEqual({ done: [5], failed: [{ groupId: 6, reason: '转发失败' }] })
})

test.each<[string, Parameters<typeof findProblems>, string | undefined]>([
  ['no category', ['purchase', toTyped(newForm('purchase'))], '请选择品类'],
  ['no model', ['inquiry', toTyped({ ...inquiry, modelText: ' ' })], '请选择型号'],
  ['letters for a quantity', ['inquiry', toTyped({ ...inquiry, quantity: '几台' })], '请填写正确的数量'],
  ['two quantities', ['inquiry', toTyped({ ...inquiry, quantity: '100-200' })], '请填写正确的数量'],
  ['a private inquiry without one', ['inquiry', toTyped({ ...inquiry, quantity: '' }), { quantityRequired: false }], undefined],
  ['a quantity of none', ['inquiry', toTyped({ ...inquiry, quantity: '0' })], '数量须大于0'],
  ['no price', ['product', toTyped({ ...product, price: ' ' })], '请输入价格'],
  ['no tax', ['product', toTyped({ ...product, tax: undefined })], '请选择是否含税'],
  ['a copy without a place in the list', ['product', toTyped({ ...product, category: undefined }), { locked: true }], undefined],
])('a form with %s', (_, form, text) => {
  expect(Object.values(findProblems(...form)).find(Boolean)).toBe(text)
})

test.each([
  ['all that was typed', {}, true],
  ['it in the words of another server', { price: '12000.00', service_flags: '质保、包邮', quantity: '1,000台' }, true],
  ['another price', { price: '11999' }, false],
  ['a service less', { service_flags: ['质保'] }, false],
  ['another time', { valid_days: 3 }, false],
])('a card says %s', (_, told, expected) => {
  const body = buildPublishBody('product', product, 12)
  expect(matchesBody(readCard({ msn_type: 25, msn: { ...body, ...told } }), body)).toBe(expected)
})
