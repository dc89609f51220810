import { expect, test } from 'vitest'
import { readRechargeOrder } from '@/domain/market/rechargeOrder'
import { readEntry } from './log'
import { readPower } from './power'
import { countBeans, readCents, readOffer, readPaymentStep } from './recharge'

test.each([
  [{ tag: '参与预测', type: 'create' }, { tag: '参与预测', asked: false }],
  [{ tag: '活动', type: 'create' }, { tag: '', asked: false }],
  [{ type: 'prediction_create' }, { tag: '发起预测', asked: true }],
  [{ action: 'vote' }, { tag: '参与预测', asked: false }],
  [{ delta: 20 }, { amount: '+20', gain: true, text: '算力豆变动记录' }],
  [{ delta: -5.5, result_text: '预测错误' }, { amount: '-5.5', gain: false, outcome: { text: '落败', tone: 'down' } }],
  [{ amount_text: '+ 30', status: '待开奖' }, { amount: '+30', gain: true, outcome: { text: '待开奖' } }],
  [{ beans_text: 12 }, { amount: '12', gain: true }],
  [{ side: 'YES', created_at: '2024-03-12 10:00:00.5' }, { notes: ['预测：能', '北京时间 03-12 10:00'] }],
  [{ side: 'short' }, { notes: ['预测：不能', '--'] }],
])('the log reads %j as %j', (row, entry) => {
  expect(readEntry(row)).toMatchObject(entry)
})

test('what the server doesn\'t count is counted from the history', () => {
  expect(readPower({ summary: { win_count: 6, lose_count: 4 } })).toMatchObject({ total: 10, won: { count: 6, rate: 60 }, lost: { count: 4, rate: 40 } })
  const { history, ...power } = readPower({ list: [{ status: 'win', side: 'SHORT' }, { result_text: '预测错误' }, { result_text: '平局' }, {}] })
  expect(power).toEqual({ total: 2, won: { count: 1, rate: 50 }, lost: { count: 1, rate: 50 } })
  expect(history.map(({ outcome, guess }) => [outcome.text, guess])).toEqual([['胜利', '不能'], ['落败', '待确认'], ['平局', '待确认'], ['待开奖', '待确认']])
  expect(readPower(null)).toEqual({ total: 0, won: { count: 0, rate: 0 }, lost: { count: 0, rate: 0 }, history: [] })
})

test('amounts are whole cents', () => {
  expect(['￥10', '1,000', '12.345', '-3', '1.2.3', '0', ''].map(readCents)).toEqual([1000, 100_000, 1235, 300, 0, 0, 0])
  expect([1230, 110, 1].map(cents => countBeans(cents, readOffer()))).toEqual(['1230', '110', '1'])
})

test.each([
  [{ amounts: [], amount_list: [{ amount_yuan: '8.5' }] }, [850], [false, false]],
  [{ amounts: [0, 'x'], wechat_enabled: 'off' }, [100, 500, 1000, 2000, 3000, 5000], [false, true]],
  [{ amounts: [5], alipay_enabled: 2, wechat_enabled: '也许' }, [500], [true, false]],
])('the offer %j', (data, amounts, off) => {
  const offer = readOffer(data)
  expect(offer.amounts).toEqual(amounts)
  expect(offer.ways.map(({ disabled }) => disabled)).toEqual(off)
})

test.each([
  [{ data: { type: 'PAY_ERROR' } }, { failed: '支付失败' }],
  [{ message: '余额已到账', data: { type: 'success' } }, { paid: 1 }],
  [{ data: {} }, { failed: '支付参数缺失，请稍后重试' }],
  [{ data: { type: 'card', config: { a: 1 }, msg: '暂停支付' } }, { failed: '暂停支付' }],
  [{ data: { type: 'pending', pay_scene: 'app', pay_channel: 'alipay', orderInfo: 'signed' } }, { provider: 'alipay', pay_config: 'signed' }],
  [{ data: { type: 'alipayQr', config: { qr_code: 'https://qr.example/1' } } }, { provider: 'alipay', pay_url: 'https://qr.example/1' }],
  [{ data: { type: 'alipay', config: { a: 1 } } }, { failed: '支付宝支付参数格式错误，请检查接口返回' }],
  [{ data: { type: 'weixinApp', pay_params: 'signed' } }, { provider: 'wxpay', pay_config: 'signed' }],
  [{ data: { type: 'weixin', config: { prepay_id: 'p', extra: 1 } } }, { provider: 'wxpay', pay_config: { prepay_id: 'p', extra: 1, prepayid: 'p', prepayId: 'p' } }],
])('after the answer %j comes %j', (envelope, step) => {
  expect(readPaymentStep(envelope)).toEqual(step)
})

test('an order from either spelling', () => {
  expect(readRechargeOrder({ orderNo: 'RCB1', amountYuan: '12.5', payChannel: 'WECHAT', status: 'PAID' }))
    .toMatchObject({ number: 'RCB1', cents: 1250, beans: '0', way: '微信支付', status: '支付成功', isPaid: true, trade: 'RCB1' })
  expect(readRechargeOrder({ status: 'odd', status_text: '处理中' })).toMatchObject({ number: '', way: '-', status: '处理中', isPaid: false, trade: '-' })
})
