import { expect, test } from 'vitest'
import type { MallOrderDetail, OrderLine, PresellOrder } from '@/api/orders'
import { getOrderNote } from './orderNote'

/** With the number of pieces that can still be returned. */
const line = (refund_num: number, is_reply: 0 | 1 = 0) => ({ refund_num, is_reply }) as OrderLine
const unpaidPresale = {
  paid: 0,
  final_start_time: '2026-06-18 10:00:00',
  final_end_time: '2026-06-20 10:00:00',
} as PresellOrder
const HOUR = 3600
/** The order is received automatically after so many seconds. */
const shipped = (auto_receive_time: number) => ({ status: 2 as const, auto_receive_time })

// An order of two pieces. 7 is the id of a refund.
test.each<[string, Partial<MallOrderDetail>]>([
  ['', { status: 0 }],
  ['商家正在备货，请耐心等待', { status: 1 }],
  ['退款处理中，是否需要寄回商品，请看“退款进度”', { status: 1, refunding: 7, orderProduct: [line(0)] }],
  ['1件退款中，其余商品等待发货', { status: 1, refunding: 7, orderProduct: [line(1)], group_missing: 2 }],
  ['还差2人成团，成团后发货', { status: 1, group_missing: 2 }],
  ['尾款支付时间：北京时间 06-18 10:00 至 06-20 10:00', { status: 1, presellOrder: unpaidPresale }],
  ['请到自提点出示核销码', { status: 2, take: { verify_code: '88' } as MallOrderDetail['take'], order_model: 1 }],
  ['服务完成后请确认收货', { ...shipped(HOUR), order_model: 1 }],
  ['收到商品后请确认收货', shipped(0)],
  ['1小时内自动确认收货', shipped(HOUR - 1)],
  ['2小时后自动确认收货', shipped(2 * HOUR)],
  ['3天后自动确认收货', shipped(72 * HOUR)],
  ['3天2小时后自动确认收货', shipped(74 * HOUR)],
  ['说说用得怎么样，帮别人少走弯路', { status: 3, refunding: 7, orderProduct: [line(1)] }],
  ['1件退款中', { status: 3, refunding: 7, orderProduct: [line(1, 1)] }],
  ['', { status: 3, orderProduct: [line(2, 1)] }],
  ['感谢您的购买', { status: 4 }],
  ['订单未付款，已取消', { status: 5, paid: 0 }],
  ['已退款 ¥90.00', { status: 5, refunded_price: '90.00', presellOrder: unpaidPresale }],
  ['尾款逾期未付，定金未退还', { status: 5, refunded_price: '0.00', presellOrder: unpaidPresale }],
  ['订单已关闭', { status: 5 }],
])('says "%s" about the order %j', (note, fields) => {
  const order = { order_id: 1, paid: 1, total_num: 2, refunding: 0, orderProduct: [line(2)], ...fields }
  expect(getOrderNote(order as MallOrderDetail, 0)).toBe(note)
})
