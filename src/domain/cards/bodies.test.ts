/*
 * Checks how a filled form becomes the request bodies for publishing, editing and copying a card,
 * and how a card is compared with a body that was sent. Two shared forms, an inquiry and a product
 * derived from it, hold values as a user would type them, and the tests spread single changes over
 * them instead of altering them. Where a server card is involved, it goes through `readCard` and
 * then `toForm`, so those conversions are tested along with the bodies. Form errors and the
 * outcome of a forward are covered too.
 */
import { expect, test } from 'vitest'
import {
  buildCopyContent,
  buildEditBody,
  buildForwardBody,
  buildPublishBody,
  getChangedContent,
  matchesBody,
} from './bodies'
import { readCard } from './card'
import { createEmptyForm, getFormErrors, toForm, toFormFields } from './form'
import type { CardForm } from './form'
import { readForwardOutcome } from './forwardOutcome'

/** The message type of a product. */
const PRODUCT_MESSAGE = 25

/**
 * The quantity and description are untidy on purpose: bodies must carry 1000 and 上海. The condition
 * belongs to the model, because an inquiry takes it from the market product.
 */
const inquiry: CardForm = {
  ...createEmptyForm('inquiry'),
  category: { id: 'gpu', code: 'gpu', name: 'GPU' },
  modelText: 'H100',
  model: { id: 3, code: 'h100', name: 'H100', condition: '全新' },
  quantity: '01,000 台',
  description: ' 上海 ',
  days: 7,
}
/**
 * The category id is text that must be sent as the number 4, and the services are in the opposite
 * order to the one in the request.
 */
const product: CardForm = {
  ...inquiry,
  category: { id: '4', code: '', name: 'GPU' },
  price: '1.2万',
  tax: 'tax_included',
  condition: 'used',
  services: ['shipping', 'warranty'],
}

test("builds the request for a new card with the server's labels", () => {
  // The condition is expected twice, as `condition_type` and `product_status`, both from the
  // model's 全新. The group id '12' must arrive as a number.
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
  // Inquiries name category and model by their codes in the market, the other kinds by ids: `category_id` is the model.
  // A product's model implies its category.
  expect(buildPublishBody('purchase', product, 12)).toEqual({
    group_id: 12,
    card_type: 'purchase',
    category_pid: 4,
    category_id: 3,
    description: '上海',
    quantity: '1000',
    delivery_type: '',
    valid_days: 7,
  })
  // `toMatchObject` leaves the other fields unchecked, but arrays must match in full, so this also
  // fixes the order of the services: 质保 before 包邮, although the form has shipping first.
  expect(buildPublishBody('product', product, 12)).toMatchObject({
    category_id: 3,
    tax_type: '含税',
    condition_type: '拆新',
    invoice_type: '',
    service_flags: ['质保', '包邮'],
  })
})

// Both forms pass through the same conversion before they are compared, so 1.2万 and ￥12,000元 both
// end as 12000.00 and count as unchanged. 面议 isn't a number and is compared as text. For services
// the whole remaining list is sent, not the removed item.
test.each<[string, Partial<CardForm>, object]>([
  ['no change', { quantity: '1000', description: '上海' }, {}],
  ['the same price in another form', { price: '￥12,000元' }, {}],
  ['another price', { price: '面议' }, { price: '面议' }],
  ['the same services in another order', { services: ['warranty', 'shipping'] }, {}],
  ['a removed service', { services: ['shipping'] }, { service_flags: ['包邮'] }],
  ['validity and tax', { days: 30, tax: 'tax_excluded' }, { valid_days: 30, tax_type: '未税' }],
])('sends only the changed fields of a card: %s', (_, change, body) => {
  expect(getChangedContent('product', product, { ...product, ...change })).toEqual(body)
})

test("editing a card doesn't send values that the form can't represent, nor the unchanged price", () => {
  // 拆机新 and 2 days are the values without an option in the form; the other fields can be
  // represented.
  const card = readCard({
    msn_type: PRODUCT_MESSAGE,
    log_id: 1,
    group_id: 2,
    msn: {
      card_id: 5,
      entry_id: 6,
      card_type: 'product',
      price: '12345',
      condition_type: '拆机新',
      valid_days: 2,
      quantity: '40张',
    },
  })
  const form = toForm(card, 7) // 7 days, because the form has no option for the card's 2
  expect(form).toMatchObject({ price: '12345', condition: undefined, days: 7, quantity: '40' })
  // The description is always sent.
  const expectedBody = { card_id: 5, entry_id: 6, description: '', quantity: '30' }
  // Both forms hold 7 days and no condition, so neither field differs and the server keeps its 2
  // days and 拆机新. Comparing the new form with the card instead would send 7 days that nobody
  // chose.
  expect(buildEditBody(card, form, { ...form, quantity: '30' })).toEqual(expectedBody)
})

test("a changed copy has all fields of the card, with the card's own text where the form has no option for it", () => {
  const card = readCard({
    msn_type: PRODUCT_MESSAGE,
    msn: {
      card_type: 'product',
      price: '18800',
      tax_type: '未税',
      condition_type: '拆机新',
      service_flags: ['质保', '上门安装'],
      quantity: '38张',
      valid_days: 3,
    },
  })
  // Without default days the card's 3 must come through the form itself: `buildCopyContent` has no
  // fallback to the card's text for the validity.
  const form = toForm(card)
  // Only the delivery changes. The empty condition falls back to the card's 拆机新, and the services
  // come straight from the card, because a list built from the form would lose 上门安装.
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

test("a copy includes the source entry only for other users' cards, and each group once", () => {
  const card = { cardId: 5, entryId: 6 }
  expect(buildForwardBody({ card, groupIds: [5, '5', 6], isOwner: true, days: 30 })).toEqual({
    card_id: 5,
    group_ids: ['5', 6], // of 5 and '5', the last one stays
    valid_days: 30,
  })
  // The content is spread last, so its fields join the body and would replace one of the same
  // name, such as `valid_days`.
  expect(buildForwardBody({ card, groupIds: [5], isOwner: false, days: 1, content: { quantity: '3' } })).toEqual({
    card_id: 5,
    source_entry_id: 6,
    group_ids: [5],
    valid_days: 1,
    quantity: '3',
  })
})

test('a group that failed without a reason gets one', () => {
  // The reply lists only the failure, so group 5 counts as succeeded because it was requested and
  // isn't among the failed ones.
  expect(readForwardOutcome({ failed: [{ group_id: 6, reason: '' }] }, [5, 6])).toEqual({
    succeeded: [5],
    failed: [{ groupId: 6, reason: '转发失败' }],
  })
})

// An expected `undefined` means that the form has no error at all. The optional third argument
// lifts a requirement: the quantity in a private inquiry, or the category in a copy.
test.each<[string, Parameters<typeof getFormErrors>, string | undefined]>([
  ['no category', ['purchase', toFormFields(createEmptyForm('purchase'))], '请选择品类'],
  ['no model', ['inquiry', toFormFields({ ...inquiry, modelText: ' ' })], '请选择型号'],
  ['letters for a quantity', ['inquiry', toFormFields({ ...inquiry, quantity: '几台' })], '请填写正确的数量'],
  ['a range as quantity', ['inquiry', toFormFields({ ...inquiry, quantity: '100-200' })], '请填写正确的数量'],
  [
    'no quantity in a private inquiry',
    ['inquiry', toFormFields({ ...inquiry, quantity: '' }), { quantityRequired: false }],
    undefined,
  ],
  ['a quantity of zero', ['inquiry', toFormFields({ ...inquiry, quantity: '0' })], '数量须大于0'],
  ['no price', ['product', toFormFields({ ...product, price: ' ' })], '请输入价格'],
  ['no tax', ['product', toFormFields({ ...product, tax: undefined })], '请选择是否含税'],
  [
    "no category in a copy, where it can't be changed",
    ['product', toFormFields({ ...product, category: undefined }), { isModelFixed: true }],
    undefined,
  ],
])('shows the error of a form with %s', (_, form, text) => {
  // Takes the first error in the order of the object's fields. The empty purchase form lacks more
  // than a category, so that order decides which text is expected.
  expect(Object.values(getFormErrors(...form)).find(Boolean)).toBe(text)
})

test.each([
  ['the same content', {}, true],
  ['the same content in another format', { price: '12000.00', service_flags: '质保、包邮', quantity: '1,000台' }, true],
  ['another price', { price: '11999' }, false],
  ['one service fewer', { service_flags: ['质保'] }, false],
  ['another validity', { valid_days: 3 }, false],
])('compares a request with a card that has %s', (_, cardFields, expected) => {
  // The card is made from the body itself, with single fields replaced, so a mismatch can only
  // come from the replaced field.
  const body = buildPublishBody('product', product, 12)
  expect(matchesBody(readCard({ msn_type: PRODUCT_MESSAGE, msn: { ...body, ...cardFields } }), body)).toBe(expected)
})
