import { createPinia, setActivePinia } from 'pinia'
import { expect, test } from 'vitest'
import type { PointsOrder } from '@/api/points'
import { getDeliveryRows, getOrderHeader } from './order'

const times = { create_time: '2026-06-17 09:38:00', pay_time: '2026-06-17 09:40:00', add_time_y: '', cancel_time: '' }

test.each<[Partial<PointsOrder>, string, number?]>([
  [{ paid: 0, status: 0 }, '待付款', 0],
  [{ paid: 1, status: 0 }, '待发货', 1],
  [{ paid: 1, status: 1 }, '待收货', 2],
  [{ paid: 1, status: 2 }, ''], // received: neither a title nor a step
  [{ paid: 1, status: 3 }, '已完成', 3],
])('the page of the order %j has the title %j and step %j', (order, title, currentStep) => {
  setActivePinia(createPinia())
  const header = getOrderHeader({ order_id: 1, ...times, ...order } as PointsOrder)
  expect({ currentStep: undefined, ...header }).toMatchObject({ title, currentStep })
})

test.each<[PointsOrder['delivery_type'], string[]]>([
  ['express', ['快递单号：', '快递公司：']],
  [2, ['配送方式：', '配送员：', '联系电话：']],
  ['', []],
])('shows for the delivery type %j: %j', (delivery_type, labels) => {
  const order = { delivery_type, delivery_id: '13805712086', delivery_name: '陈屿' } as PointsOrder
  expect(getDeliveryRows(order).map(([label]) => label)).toEqual(labels)
})
