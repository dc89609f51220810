import { expect, test } from 'vitest'
import type { MallGoodsItem } from '@/api/goods'
import { getMerchantTagKind, toGoods } from './goods'

test.each<[string, MallGoodsItem, object]>([
  [
    'the gold tag comes before the certificate',
    { merchant_tags: ['field_certified', 'gold_supplier'] },
    { badge: '金牌供应商' },
  ],
  [
    "the shop's record comes before the product's fields",
    { merchant_tags: ['gold_supplier'], merchant: { merchant_tags: ['field_certified'] } },
    { badge: '实地认证商家' },
  ],
  [
    "the shop's record has null for its tags",
    { merchant_tags: ['gold_supplier'], merchant: { merchant_tags: null } },
    { badge: '' },
  ],
  ['a type named by the server', { merchant: { type_name: '认证企业', is_trader: 1 } }, { merchantType: '认证企业' }],
  ["the platform's own shop", { is_trader: 1 }, { merchantType: '官方自营' }],
  ['a company', { merchant: { type_id: 2 } }, { merchantType: '企业入驻' }],
  [
    'all labels',
    { warranty_years: 1.5, delivery_free: 1, is_tax_included: 1, stock: 0, activity: { type: 3 } },
    { warranty: '1.5年质保', freeShipping: true, taxLabel: '(含税)', soldOut: true, sale: '拼团' },
  ],
  [
    'no labels',
    { warranty_years: -1 },
    { badge: '', merchantType: '个人入驻', warranty: '', freeShipping: false, taxLabel: '', soldOut: false },
  ],
])('reads a product: %s', (_, item, shown) => {
  expect(toGoods(item)).toMatchObject(shown)
})

test('each merchant type has its tag colour', () => {
  expect(['企业入驻', '官方自营', '个人入驻'].map(getMerchantTagKind)).toEqual(['info', 'accent', 'success'])
})
