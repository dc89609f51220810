/*
 * Feeds hand-made server records to the readers of the order hall and compares the results with
 * what the screens show. Most cases start from a shared minimal record and override only the
 * fields under test, so the casts hide fields that the readers don't need here. Malformed list
 * entries are skipped, whereas a malformed detail or count throws.
 */
import { expect, test } from 'vitest'
import type { HallCardRecord, HallDetailRecord, HallPageRecord } from '@/api/hall'
import { readHallCounts } from '@/domain/membership/hallCounts'
import { formatPublishedAgo, readHallCards, readHallDetail, readHallQuotes } from './hall'

const stats = { response_count: 0, quote_count: 0, view_count: 0 }
const common = { card_id: 5, card_type: 'inquiry', stats, can_contact: false, expires_at: '', latest_published_at: '' }

test('reads title, quantity and regions of cards, and skips cards without an id or a kind', () => {
  // `card` overrides the inner fields and `more` those of the record itself. The result is
  // undefined if the reader skips the card.
  const read = (card: object, more: object = {}) =>
    readHallCards([
      {
        ...common,
        card: { title: '', category: '', model: '', description: '', quantity: '', highlights: [], ...card },
        ...more,
      } as unknown as HallCardRecord,
    ])[0]
  // Without a title, category and model are joined by a space.
  expect(read({ category: 'GPU', model: 'A100', quantity: '8 台' })).toMatchObject({
    id: 5,
    title: 'GPU A100',
    quantity: '8',
    mayContact: false,
  })
  expect(read({ quantity: '100张卡' }, { publisher_uid: 7 })).toMatchObject({
    title: '公开需求',
    quantity: '100张', // only one unit is removed, here 卡
    ownerId: '7',
  })
  // Labels are trimmed before the comparison, so the first entry counts. The second has a blank
  // value and the third another label, which leaves only 上海.
  const highlights = [
    { label: ' 供货地区 ', value: '上海' },
    { label: '供货地区', value: ' ' },
    { label: '成色', value: '全新' },
  ]
  expect(read({ highlights })).toMatchObject({ regions: ['上海'], quantity: '--' })
  expect(read({}, { card_id: 0 })).toBeUndefined()
  // `all` is a tab of the hall, not a kind of card.
  expect(read({}, { card_type: 'all' })).toBeUndefined()
})

// A null count is read as 0. Only an undefined one throws.
test('throws for a missing count', () => {
  const page = (inquiry?: number | null) =>
    ({ category_counts: { purchase: 1, product: 2, inquiry } }) as HallPageRecord
  expect(readHallCounts(page(0))).toMatchObject({ inquiry: 0, purchase: 1, product: 2 })
  expect(readHallCounts(page(null))).toMatchObject({ inquiry: 0 })
  expect(() => readHallCounts(page())).toThrow('订单大厅分类统计数据格式异常')
})

test('shows the requested item of an inquiry, and budget and delivery of other cards, and throws for an invalid id', () => {
  const read = (card: object, more: object = {}) =>
    readHallDetail({ ...common, card, publisher: { tags: [] }, ...more } as unknown as HallDetailRecord)
  expect(read({ market_category_name: 'GPU', market_product_name: 'H100', quantity: '2' })).toMatchObject({
    title: 'H100',
    rows: [{ value: 'GPU' }, { value: 'H100' }, { value: '2' }],
  })
  // Cards that take no quotes list region, budget and delivery. This one has no region, and empty
  // rows are filtered out, so two remain.
  expect(
    read(
      { market_category_name: 'GPU', market_product_name: 'A100', budget: '9万', delivery_date: 'spot' },
      { card_type: 'product' },
    ),
  ).toMatchObject({
    title: 'GPU A100',
    rows: [
      { label: '预算范围', value: '9万' },
      { label: '期望交货期', value: '现货' },
    ],
  })
  // `Number('x')` is NaN, which fails the check `id > 0` just as 0 does.
  expect(() => read({}, { card_id: 'x' })).toThrow('订单大厅详情数据格式异常')
})

test('formats prices exactly, and skips quotes without a user or an id', () => {
  const quote = {
    id: 1,
    user: { uid: 7, nickname: '', avatar: '' },
    price: '',
    quantity: '',
    exchange_time: '',
    remark: '',
  }
  // Numeric prices get thousands separators and lose zero decimals, so 3500.00 becomes 3,500. Text
  // such as 面议 passes through.
  const readPrice = (text: string) => readHallQuotes([{ ...quote, price: text }])[0]!.price
  expect(['1234567.5', '800', '3500.00', '1,000', '面议', ' '].map(readPrice)).toEqual([
    '1,234,567.5',
    '800',
    '3,500',
    '1,000',
    '面议',
    '',
  ])
  // A missing uid becomes an empty string and a missing id becomes NaN. Both are falsy, so the
  // final filter drops the quotes.
  const quoteWithoutUser = { ...quote, user: { nickname: '', avatar: '' } as never }
  const quoteWithoutId = { ...quote, id: undefined as never }
  expect(readHallQuotes([quoteWithoutUser, quoteWithoutId])).toEqual([])
})

// Finished texts get 发布 only if it isn't there yet. Times are compared with 09:00 at UTC+8, so
// 08:50 without a zone must be read in that zone to give 10 minutes. A time in the future counts
// as 刚刚, and text that is no time stays unchanged.
test.each([
  ['3分钟前', '3分钟前发布'],
  ['刚刚发布', '刚刚发布'],
  ['2026-06-18 08:50:00', '10分钟前发布'],
  ['2026-06-10 21:00:00', '2026-06-10发布'],
  ['2026-06-19 09:00:00', '刚刚发布'],
  ['不久', '不久'],
  ['', ''],
])('formats the publication time %s as %s', (published, text) => {
  expect(formatPublishedAgo(published, Date.parse('2026-06-18T09:00+08:00'))).toBe(text)
})
