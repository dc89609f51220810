/*
 * Runs the product form's pure functions on one valid product, `memory`: first its checks and
 * field labels, then the way to the server's record and back. The last test is a chain in which
 * each step uses the result of the one before: form fields become a record, the record becomes
 * saved fields, and a reload builds on those.
 */
import { expect, test } from 'vitest'
import type { GoodsRecord } from '@/api/goodsAdmin'
import { createEmptyGoods, getFieldLabel, getGoodsChange, getGoodsErrors, toGoodsFields } from './goodsForm'
import type { GoodsFields } from './goodsForm'
import { toAttributeFields } from './variants'

/**
 * The check wants exactly three levels. Only the last value, 40, is sent as `cate_id`.
 */
const category = [
  { value: 38, label: '内存' },
  { value: 39, label: '服务器内存' },
  { value: 40, label: 'DDR5' },
]
/**
 * A product with two variants: 32G，4800 and 64G，4800. Without variants (`several: false`), the fields are 'price '
 * and 'stock '.
 */
const memory: GoodsFields = {
  ...createEmptyGoods(),
  pictures: ['/a.png'],
  name: 'DDR5 RECC',
  category,
  several: true,
  ...toAttributeFields({}, [
    { name: '容量', values: ['32G', '64G'] },
    { name: '频率', values: ['4800'] },
  ]),
  'price 32G，4800': '780',
  'stock 32G，4800': '420',
  'price 64G，4800': '1680.5',
  'stock 64G，4800': '0',
}
/**
 * Follows the key order of `getGoodsErrors`, so an earlier field hides later errors. Undefined
 * means that the product is valid.
 */
const firstError = (fields: object) => Object.values(getGoodsErrors({ ...memory, ...fields })).find(Boolean)

// Each case is spread over `memory`. Attributes therefore go through `toAttributeFields(memory,
// …)`, which sets the old values to `false`; otherwise 32G and 64G would remain set.
test.each([
  [{}, undefined],
  [createEmptyGoods(), '请上传商品图片'],
  [{ category: category.slice(0, 2) }, '请选择商品分类'],
  [toAttributeFields(memory, []), '请添加规格'],
  [toAttributeFields(memory, [{ name: '容量', values: [] }]), '请添加“容量”的规格值'],
  [
    toAttributeFields(memory, [{ name: '编号', values: Array.from({ length: 101 }, (_, index) => String(index)) }]),
    '规格组合不能超过100个',
  ],
  [
    toAttributeFields(memory, [
      { name: '容量', values: ['32G', '128G'] },
      { name: '频率', values: ['4800'] },
    ]),
    '请填写“128G，4800”的售价',
  ],
  [{ several: false }, '请填写售价'],
  [{ several: false, 'price ': '0', 'stock ': '1' }, '售价不正确'],
  [{ several: false, 'price ': '9.99', 'stock ': '1.5' }, '库存不正确'],
])('checks a product with %o: %s', (fields, error) => expect(firstError(fields)).toBe(error))

test('each field has a label for error texts', () => {
  const names = (Object.keys(memory) as (keyof GoodsFields)[]).map(getFieldLabel).join()
  expect(names).toContain('“32G，4800”的库存')
  expect(names).not.toContain('undefined')
})

test('sends only changed fields, and with a new stock the number of pieces that were sold when it was first read', () => {
  // `memory` has no `sold` fields, so `sales` falls back to 0.
  const added = getGoodsChange(memory) as GoodsRecord
  expect(added.skus).toEqual([
    { values: ['32G', '4800'], price: '780', stock: 420, sales: 0 },
    { values: ['64G', '4800'], price: '1680.5', stock: 0, sales: 0 },
  ])

  const record = { ...added, skus: added.skus.map(sku => ({ ...sku, sales: 7 })) }
  const savedFields = toGoodsFields(record, category)
  expect(getGoodsChange(savedFields, savedFields)).toEqual({})

  // Meanwhile two more pieces were sold (`sales: 9`). The form keeps the 7 of `savedFields` and sends it with the new
  // stock, so the server subtracts the two.
  const [small, large] = record.skus
  // The stock field still reads 420 after this reload: 418 + 9 - 7.
  const reloadedRecord = { ...record, skus: [{ ...small!, stock: 418, sales: 9 }, large!] }
  const reloadedFields = toGoodsFields(reloadedRecord, category, savedFields)
  const typed = { name: 'DDR5', 'stock 32G，4800': '430', 'price 64G，4800': '1700' }
  // The second variant's stock is unchanged, so neither `stock` nor `sales` is sent for it.
  expect(getGoodsChange({ ...reloadedFields, ...typed }, reloadedFields)).toEqual({
    store_name: 'DDR5',
    skus: [
      { values: ['32G', '4800'], stock: 430, sales: 7 },
      { values: ['64G', '4800'], price: '1700' },
    ],
  })
})
