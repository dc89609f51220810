import { expect, test } from 'vitest'
import { createEmptyTemplate, getTemplateErrors, createRule } from './freightTemplate'
import type { FreightFields } from './freightTemplate'

const zhejiang = { id: 330000, name: '浙江省' }
const validTemplate: FreightFields = {
  ...createEmptyTemplate(),
  name: '快递',
  region: [{ ...createRule(), first_price: '8', more_price: '2.5' }],
}

// `type` 1 charges once per order, without a price for further pieces. `appoint` 1 delivers for free to the provinces
// in `free`. `undelivery` 1 doesn't deliver to `undelivery_areas`, 2 delivers only to provinces with a rule.
test.each([
  [{}, undefined],
  [createEmptyTemplate(), '请填写模板名称'],
  [{ region: [...validTemplate.region, createRule([zhejiang])] }, '请填写“浙江省”的运费'],
  [{ region: [{ ...createRule(), first_price: '12' }] }, '请填写默认地区的续费'],
  [{ region: [{ ...createRule(), first_price: '1-2', more_price: '2' }] }, '默认地区的运费不正确'],
  [{ type: 1 as const, region: [{ ...createRule(), first_price: '12' }] }, undefined],
  [{ appoint: 1 as const }, '请选择包邮区域'],
  [{ undelivery: 1 as const }, '请选择不配送区域'],
  [{ undelivery: 2 as const }, '请先添加配送区域'],
])('checks a template with %o: %s', (fields, error) =>
  expect(Object.values(getTemplateErrors({ ...validTemplate, ...fields })).find(Boolean)).toBe(error),
)
