import { expect, test } from 'vitest'
import type { MallGoodsItem } from '@/api/goods'
import { merchantKind, readGoods } from './goods'

test.each<[string, MallGoodsItem, object]>([
  ['gold wins over certified', { merchant_tags: ['field_certified', 'gold_supplier'] }, { badge: '金牌供应商' }],
  ['the shop\'s own record first', { merchant_tags: ['gold_supplier'], merchant: { merchant_tags: ['field_certified'] } }, { badge: '实地认证商家' }],
  ['the shop\'s own empty tags count', { merchant_tags: ['gold_supplier'], merchant: { merchant_tags: null } }, { badge: '' }],
  ['a type named by the server', { merchant: { type_name: '认证企业', is_trader: 1 } }, { merchantType: '认证企业' }],
  ['the platform\'s own shop', { is_trader: 1 }, { merchantType: '官方自营' }],
  ['a company', { merchant: { type_id: 2 } }, { merchantType: '企业入驻' }],
  ['all that a shop says', { warranty_years: 1.5, delivery_free: 1, is_tax_included: 1, stock: 0, activity: { type: 3 } }, { warranty: '1.5年质保', freeShipping: true, tax: '(含税)', soldOut: true, sale: '拼团' }],
  ['nothing said', {}, { badge: '', merchantType: '个人入驻', warranty: '', freeShipping: false, tax: '', soldOut: false }],
])('goods: %s', (_, item, shown) => {
  expect(readGoods(item)).toMatchObject(shown)
})

test('a merchant type keeps its tint', () => {
  expect(['企业入驻', '官方自营', '个人入驻'].map(merchantKind)).toEqual(['info', 'accent', 'success'])
})
