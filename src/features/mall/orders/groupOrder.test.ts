import { expect, test } from 'vitest'
import type { GroupOrder, OrderLine } from '@/api/orders'
import { isRecharge, readShops } from './groupOrder'

test('the shops of a checkout are found in every form in which they come', () => {
  const shops = [{ mer_id: 3 }, { mer_id: 5 }]
  const line = { order_product_id: 1 } as OrderLine
  const merchant = { mer_id: 5, mer_name: '唐师傅数码', services_type: 0, service_phone: '' }
  const read = (order: Partial<GroupOrder>) => readShops(order as GroupOrder)
  expect(read({ orderList: shops })).toBe(shops)
  expect(read({ order_list: shops })).toBe(shops)
  expect(read({ order_product: [line], storeInfo: merchant })).toMatchObject([{ orderProduct: [line], merchant }])
  expect(read({})).toEqual([])
})

test('orders for beans have their own numbers', () => {
  expect(['rcb20260618', 'WX20260618', undefined].filter(number => isRecharge(number))).toEqual(['rcb20260618'])
})
