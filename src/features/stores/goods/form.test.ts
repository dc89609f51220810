import { expect, test } from 'vitest'
import type { GoodsRecord } from '@/api/goodsAdmin'
import { emptyGoods, findErrors, forgetSent, isChanged, readGoodsRecord, toChange } from './form'
import type { GoodsFields } from './form'

const category = [{ value: 38, label: '内存' }, { value: 39, label: '服务器内存' }, { value: 40, label: 'DDR5' }]
const memory: GoodsFields = {
  ...emptyGoods(),
  pictures: ['/a.png'],
  name: 'DDR5 RECC',
  category,
  several: true,
  attributes: [{ name: '容量', values: ['32G', '64G'] }, { name: '频率', values: ['4800'] }],
  skus: { '32G，4800': { price: '780', stock: '420' }, '64G，4800': { price: '1680.5', stock: '0' } },
}
const firstError = (fields: Partial<GoodsFields>) => Object.values(findErrors({ ...memory, ...fields })).find(Boolean)

test.each([
  [{}, undefined],
  [emptyGoods(), '请上传商品图片'],
  [{ category: category.slice(0, 2) }, '请选择商品分类'],
  [{ attributes: [] }, '请添加规格'],
  [{ attributes: [{ name: '容量', values: [] }] }, '请添加“容量”的规格值'],
  [{ attributes: [{ name: '编号', values: Array.from({ length: 101 }, (_, place) => String(place)) }] }, '规格组合不能超过100个'],
  [{ attributes: [{ name: '容量', values: ['32G', '128G'] }, { name: '频率', values: ['4800'] }] }, '请填写“128G，4800”的售价'],
  [{ several: false }, '请填写售价'],
  [{ several: false, skus: { '': { price: '0', stock: '1' } } }, '请填写售价'],
  [{ several: false, skus: { '': { price: '9.99', stock: '1.5' } } }, '请填写库存'],
])('%o: %s', (fields, error) => expect(firstError(fields)).toBe(error))

test('only what was changed goes out, and goes out again while nobody knows whether it has arrived', () => {
  const added = toChange(memory) as GoodsRecord
  expect(added.skus).toEqual([{ values: ['32G', '4800'], price: '780', stock: 420, sales: 0 }, { values: ['64G', '4800'], price: '1680.5', stock: 0, sales: 0 }])

  const fields = readGoodsRecord({ ...added, skus: added.skus.map(sku => ({ ...sku, sales: 7 })) }, category)
  expect(toChange(fields)).toEqual({})
  fields.name = 'DDR5'
  fields.skus['32G，4800']!.stock = '430'
  fields.skus['64G，4800']!.price = '1700'
  const sent = toChange(fields)
  expect(sent).toEqual({ store_name: 'DDR5', skus: [{ values: ['32G', '4800'], stock: 430, sales: 7 }, { values: ['64G', '4800'], price: '1700' }] })

  const after = { ...added, store_name: 'DDR5', skus: [{ ...added.skus[0]!, stock: 428, sales: 9 }, { ...added.skus[1]!, price: '1700.00' }] }
  expect([isChanged(sent, after), isChanged(sent, { ...after, skus: added.skus })]).toEqual([true, false])

  forgetSent(fields, sent)
  fields.name = memory.name
  fields.skus['32G，4800']!.stock = '420'
  expect(toChange(fields)).toMatchObject({ store_name: memory.name, skus: [{ price: '780', stock: 420, sales: 7 }, { price: '1700' }] })
})
