import { expect, test } from 'vitest'
import { queryOf } from '@/platform/pages/address'
import { getPublicFields, readOwnQuote, toQuoteOptions } from './ownQuote'
import { buildQuoteLink } from './sharedQuote'
import { isSharedByUser, readSharer } from './sharer'

const row = {
  id: 3,
  category_code: 'gpu',
  product_code: 'H100S',
  product_name: 'H100 & "A"',
  quote_price: 217_800,
  product_status: 'new',
  product_status_label: '全新',
  warranty_years: 3,
  created_at: '2026-06-18 22:00:00',
}

test('builds the public content of a quote', () => {
  expect(getPublicFields(readOwnQuote(row))).toEqual({
    title: 'H100 & "A"',
    price: '21.78',
    price_unit: '万',
    spec: 'GPU',
    status: '全新',
    warranty: '3年',
    date: '06-18',
  })
  expect(getPublicFields(readOwnQuote({ ...row, quote_price: undefined, warranty_years: undefined }))).toMatchObject({
    price: '',
    price_unit: '',
    warranty: '',
  })
})

test('the link to a quote contains its content, with special characters encoded', () => {
  const link = queryOf(buildQuoteLink(readOwnQuote(row), { uuid: 7, uid: 7, name: '何以川' }))
  expect(link).toMatchObject({ id: '3', type: 'goods', path: 'pages/chat/group_chat/quote_share_entry' })
  expect(JSON.parse(link.options!)).toMatchObject({
    share_uuid: 7,
    share_name: '何以川',
    quote_id: '3',
    title: 'H100 & "A"',
    price: '21.78',
  })
})

// The user has the `uid` 7 and the `uuid` 70. One equal id is enough, under either name.
test.each([
  [{ uuid: '9' }, false],
  [{ share_uuid: '70', share_uid: '9' }, true],
  [{ uuid: '7' }, true],
  [{}, false],
])('recognizes whether the user has shared the link %j: %s', (query, isOwn) => {
  expect(isSharedByUser(readSharer(query), { uid: 7, userInfo: { uid: 7, uuid: 70 } })).toBe(isOwn)
})

test('leaves out options that have neither a code nor an id', () => {
  expect(
    toQuoteOptions([
      { code: 'A', name: '甲', id: 3 },
      { code: '5', name: '' },
      { code: '', name: '乙' },
      { code: '', name: '丙', id: 4 },
    ]),
  ).toEqual([
    { value: 'A', label: '甲' },
    { value: '5', label: '5' },
    { value: '4', label: '丙' },
  ])
})
