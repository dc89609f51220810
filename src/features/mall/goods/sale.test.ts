import { expect, test } from 'vitest'
import { getBuyLabel, getDeliveryText, getUnavailableReason } from './sale'

/** `stop_time` is the end of a sale, and 0 without one. Whether it is over depends only on `is_sold`. */
const goods = { is_sold: true, stop_time: 0, postage: '0.00', skus: [{ stock: 0 }, { stock: 1 }] }
const presale = {
  presell_type: 2,
  final_start_time: '',
  final_end_time: '',
  delivery_type: 1,
  delivery_day: 15,
} as const

// Product, text of the button, delivery, and the reason why it can't be bought.
test.each([
  ['ordinary', goods, '立即购买', '快递配送，免运费', ''],
  ['sold out', { ...goods, postage: '18.00', skus: [{ stock: 0 }] }, '立即购买', '快递配送，运费 ¥18.00', '已售罄'],
  ['off the shelf', { ...goods, is_sold: false }, '立即购买', '快递配送，免运费', '商品已下架'],
  [
    'a flash sale that is over',
    { ...goods, is_sold: false, stop_time: 1 },
    '立即抢购',
    '快递配送，免运费',
    '活动已结束',
  ],
  ['a presale with a deposit', { ...goods, stop_time: 1, presale }, '支付定金', '付尾款后15天内发货，免运费', ''],
  [
    "with freight for the buyer's province",
    { ...goods, postage: '60.00', postage_province: '新疆维吾尔自治区' },
    '立即购买',
    '快递配送，至新疆运费 ¥60.00',
    '',
  ],
  [
    'with freight from the second piece on',
    { ...goods, postage_grows: true },
    '立即购买',
    '快递配送，1件免运费，多件另计',
    '',
  ],
  [
    'with freight that depends on the address',
    { ...goods, postage_province: '' },
    '立即购买',
    '快递配送，运费因地区而异',
    '',
  ],
  [
    "not delivered to the buyer's province",
    { ...goods, postage_province: '西藏自治区', undelivered: true },
    '立即购买',
    '暂不配送至西藏',
    '',
  ],
  [
    'a presale paid at once',
    { ...goods, stop_time: 1, presale: { ...presale, presell_type: 1, delivery_type: 2 } as const },
    '立即预订',
    '预售结束后15天内发货，免运费',
    '',
  ],
])('texts of a product: %s', (_, goods, label, delivery, reason) => {
  expect({ label: getBuyLabel(goods), delivery: getDeliveryText(goods), reason: getUnavailableReason(goods) }).toEqual({
    label,
    delivery,
    reason,
  })
})
