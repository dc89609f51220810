import { expect, test } from 'vitest'
import { getBuyLabel, getDeliveryText, getUnavailableReason } from './sale'

const goods = { is_sold: true, stop_time: 0, postage: '0.00', skus: [{ stock: 0 }, { stock: 1 }] }
/** `stop_time` is the end of a sale. Whether it is over depends only on `is_sold`. */
const flashSale = { ...goods, stop_time: 1 }
const deposit = {
  presell_type: 2,
  final_start_time: '',
  final_end_time: '',
  delivery_type: 1,
  delivery_day: 15,
} as const
const fullPayment = { ...deposit, presell_type: 1, delivery_type: 2 } as const

test.each([
  ['立即购买', goods],
  ['立即抢购', flashSale],
  ['支付定金', { ...flashSale, presale: deposit }],
  ['立即预订', { ...flashSale, presale: fullPayment }],
])('the button for buying says %s for %o', (label, product) => expect(getBuyLabel(product)).toBe(label))

test.each([
  ['', goods],
  ['', flashSale],
  ['已售罄', { ...goods, skus: [{ stock: 0 }] }],
  ['商品已下架', { ...goods, is_sold: false }],
  ['活动已结束', { ...flashSale, is_sold: false }],
])('"%s" is why %o can\'t be bought', (reason, product) => expect(getUnavailableReason(product)).toBe(reason))

test.each([
  ['快递配送，免运费', {}],
  ['快递配送，运费 ¥18.00', { postage: '18.00' }],
  ['快递配送，1件免运费，多件另计', { postage_grows: true }],
  ['快递配送，至新疆运费 ¥60.00', { postage: '60.00', postage_province: '新疆维吾尔自治区' }],
  ['快递配送，运费因地区而异', { postage_province: '' }],
  ['暂不配送至西藏', { postage_province: '西藏自治区', undelivered: true }],
  ['付尾款后15天内发货，免运费', { presale: deposit }],
  ['预售结束后15天内发货，免运费', { presale: fullPayment }],
])('the delivery is described as %s with %o', (text, fields) =>
  expect(getDeliveryText({ ...goods, ...fields })).toBe(text),
)
