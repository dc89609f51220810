import { expect, test, vi } from 'vitest'
import { getExpiryDate } from './expiry'
import { createEmptyFields, getListingErrors, buildListingRequest } from './form'
import type { ListingFields } from './form'

const validFields: ListingFields = {
  ...createEmptyFields(),
  title: 'RTX 4090',
  desc: '在保',
  category: [
    { value: 40, label: '显卡' },
    { value: 402, label: 'RTX 40 系' },
  ],
  place: [
    { value: 33, label: '浙江省' },
    { value: 3301, label: '杭州市' },
  ],
  quality: 3,
  situation: 1,
  price: '17200',
  phone: '13805712086',
}
const findFirstError = (kind: 'goods' | 'wish', fields: Partial<ListingFields>) =>
  Object.values(getListingErrors(kind, { ...validFields, ...fields })).find(Boolean)
/** Listings for rent have no condition (`quality` and `situation`). */
const rental = {
  category: [
    { value: 44, label: '算力租赁' },
    { value: 441, label: '整机包月' },
  ],
}

test.each([
  ['goods', {}, undefined],
  ['goods', createEmptyFields(), '请填写商品标题'],
  ['goods', { category: [] }, '请选择商品分类'],
  ['goods', { place: [] }, '请选择省份'],
  ['goods', { quality: undefined }, '请选择商品成色'],
  ['goods', { ...rental, quality: undefined, situation: undefined }, undefined],
  ['goods', { price: '' }, '请填写商品价格'],
  ['goods', { price: '0' }, undefined], // allowed, although the message for -1 says otherwise
  ['goods', { price: '-1' }, '请输入大于0的数值'],
  ['goods', { price: '面议' }, undefined],
  ['goods', { price: '1e5' }, '请填写正确的价格'],
  ['wish', { price: '1.2.3', quality: undefined }, '请填写正确的价格'],
  ['wish', { price: '', quality: undefined }, undefined],
  ['wish', { phone: '' }, '请填写联系方式'],
  ['wish', { phone: '12000000000' }, '请输入正确的手机号码'],
] as const)('%s with %o: %s', (kind, fields, error) =>
  expect(findFirstError(kind, fields as Partial<ListingFields>)).toBe(error),
)

// Goods expire after a month, wishes after a week, urgent listings after two days. For `custom`, the chosen day is
// 2027-03-01; once it has passed, `normal` applies.
test.each([
  ['goods', 'normal', '2026-12-15', '2027-01-15'],
  ['goods', 'normal', '2027-01-31', '2027-02-28'],
  ['wish', 'normal', '2026-12-15', '2026-12-22'],
  ['goods', 'urgent', '2026-12-30', '2027-01-01'],
  ['goods', 'custom', '2026-12-30', '2027-03-01'],
  ['goods', 'custom', '2027-03-02', '2027-04-02'],
] as const)('%s, %s, published on %s: expires on %s', (kind, expiry, today, expiryDate) =>
  expect(getExpiryDate(kind, { expiry, date: '2027-03-01' }, new Date(`${today}T09:00`))).toBe(expiryDate),
)

test('counts days as in China, where it can be a day later than on the phone', () => {
  vi.useFakeTimers({ now: Date.parse('2027-01-03T09:00+08:00') })
  // Has passed in China, but not in New York, the time zone of the tests.
  expect(getExpiryDate('goods', { expiry: 'custom', date: '2027-01-02' })).toBe('2027-02-03')
  expect(getExpiryDate('goods', { expiry: 'urgent', date: '' })).toBe('2027-01-05')
  vi.useRealTimers()
})

test('sends the subcategory, and the names of province and city', () =>
  expect(buildListingRequest('goods', { ...validFields, expiry: 'urgent' }, { id: '' })).toMatchObject({
    category_id: 402,
    province: '浙江省',
    city: '杭州市',
    is_urgent: 1,
  }))

test('sends the condition of goods, but none for rentals and wishes', () => {
  expect(buildListingRequest('goods', validFields, { id: '' })).toMatchObject({ quality: 3, situation: 1 })
  const rentalFields = { ...validFields, ...rental }
  expect(buildListingRequest('goods', rentalFields, { id: '' })).toMatchObject({ quality: '', situation: '' })
  expect(buildListingRequest('wish', validFields, { id: '' })).not.toHaveProperty('quality')
})

test.each([
  ['the first picture as the main one', ['/a.png', '/b.png'], false, ['/a.png', '/b.png'], '/a.png'],
  ['no pictures if there never were any', [], false, [], undefined],
  ['an empty URL after all pictures were removed', [], true, [''], ''],
])('sends %s', (_, pictures, hadPictures, all_imgs, main_img) =>
  expect(buildListingRequest('goods', { ...validFields, pictures }, { id: '8', hadPictures })).toMatchObject({
    id: '8',
    all_imgs,
    main_img,
  }),
)

test.each([
  ['2.35万', '23500'],
  ['23,500元/台', '23500元/台'],
  ['面议', '面议'],
])('the price %s is sent as %s', (price, sent) =>
  expect(buildListingRequest('goods', { ...validFields, price }, { id: '' }).price).toBe(sent),
)
