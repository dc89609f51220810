/*
 * Checks how replies about beans become what the pages show: log entries, prediction results,
 * recharge offers, payment steps and orders. Most tests are tables that pair a few fields of a
 * reply with the expected result, and the remaining fields are blank or missing, which covers the
 * default values too.
 */
import { expect, test } from 'vitest'
import type { RechargeOrderRecord, RechargePaymentRecord } from '@/api/beans'
import type { PredictionPowerRecord } from '@/api/predictions'
import { readRechargeOrder } from '@/domain/market/rechargeOrder'
import { readLogEntry } from './logEntry'
import { readPredictionResults } from './predictionResults'
import { formatBeans, readCents, readOffer, readPaymentStep } from './recharge'

// The order of the patterns matters in two rows: `prediction_create` also contains `predict`, and
// 预测不正确 also contains 正确. The more specific meaning must be tested first.
test.each([
  [{ tag: '活动' }, { tag: '', isOwnPrediction: false }], // only tags of predictions are shown
  [{ tag: 'prediction_create' }, { tag: '发起预测', isOwnPrediction: true }],
  [{ tag: 'vote' }, { tag: '参与预测', isOwnPrediction: false }],
  [{ delta: 20 }, { amount: '+20', isGain: true, text: '算力豆变动记录' }],
  [
    { delta: -5.5, result_text: '预测错误' },
    { amount: '-5.5', isGain: false, outcome: { text: '落败', tone: 'down' } },
  ],
  [{ result_text: '预测正确' }, { outcome: { text: '胜利', tone: 'up' } }],
  [{ result_text: '预测不正确' }, { outcome: { text: '落败', tone: 'down' } }],
  [{ result_text: '待开奖' }, { outcome: { text: '待开奖' } }],
  [{ predict_text: '能', created_at: '2024-03-12 10:00:00' }, { notes: ['预测：能', '北京时间 03-12 10:00'] }],
  [{}, { notes: ['--'], outcome: undefined }],
])('reads the log entry %j as %j', (fields, entry) => {
  // Compares just the listed fields, but `notes` must match in length as well. The empty title
  // gives the default text, and the empty time gives `--`.
  expect(
    readLogEntry({ id: 1, tag: '', title: '', predict_text: '', delta: 0, result_text: '', created_at: '', ...fields }),
  ).toMatchObject(entry)
})

test('reads totals from the summary, or counts them from the history', () => {
  // The summary has neither a total nor rates, so they are derived: 6 + 4 = 10, and 6 of 10 is 60
  // percent.
  expect(readPredictionResults({ summary: { win_count: 6, lose_count: 4 }, records: [] })).toMatchObject({
    total: 10,
    won: { count: 6, rate: 60 },
    lost: { count: 4, rate: 40 },
  })
  // Has no result, so it stands for an open prediction. Its empty side reads as 待确认.
  const record: PredictionPowerRecord['records'][number] = { id: '1', title: '', side: '', created_at: '' }
  const records = [
    { ...record, result_status: 'win' as const, side: 'no' as const },
    { ...record, result_text: '预测错误' },
    { ...record, result_text: '平局' },
    record,
  ]
  // Of four records, one is won and one lost. The total is therefore 2, and each rate is 50.
  const { history, ...totals } = readPredictionResults({ summary: {}, records })
  // Without the draw and the open prediction.
  expect(totals).toEqual({ total: 2, won: { count: 1, rate: 50 }, lost: { count: 1, rate: 50 } })
  // The history keeps all four records in their order, including those that the totals leave out.
  expect(history.map(({ outcome, guess }) => [outcome.text, guess])).toEqual([
    ['胜利', '不能'],
    ['落败', '待确认'],
    ['平局', '待确认'],
    ['待开奖', '待确认'],
  ])
})

// Fractions of a cent are rounded: 12.345 yuan are 1234.5 cents, which become 1235.
test.each([
  ['￥10', 1000],
  ['1,000', 100_000],
  ['12.345', 1235],
  ['-3', 300], // a minus sign is ignored
  ['1.2.3', 0], // unreadable
  ['0', 0],
  ['', 0],
])('reads %j yuan as %d cents', (typed, cents) => expect(readCents(typed)).toBe(cents))

// At this rate a cent is worth one bean, so 1230 cents give 1230 beans.
test('by default, a yuan buys 100 beans', () =>
  expect([1230, 110, 1].map(cents => formatBeans(cents, readOffer()))).toEqual(['1230', '110', '1']))

// An amount of 0 is dropped, and an empty list gets the default amounts. A method is disabled by
// an explicit `false`, not by a missing field.
test.each([
  [undefined, [100, 500, 1000, 2000, 3000, 5000], [false, false]],
  [{ amounts: [0], wechat_enabled: false }, [100, 500, 1000, 2000, 3000, 5000], [false, true]],
  [{ amounts: [8.5] }, [850], [false, false]],
])('reads the offer %j: amounts in cents %j, Alipay and WeChat disabled %j', (data, amounts, disabled) => {
  const offer = readOffer(data)
  expect(offer.amounts).toEqual(amounts)
  // The order is Alipay, then WeChat.
  expect(offer.methods.map(method => method.disabled)).toEqual(disabled)
})

// The rows follow the order of the checks: type `error` or `success`, then missing payment data,
// then the channel. The `card` row has a config, so it passes the second check and fails for its
// unknown type. The `h5` row fails although it is signed, because `pending` needs the scene `app`.
test.each<[Partial<RechargePaymentRecord>, object]>([
  [{ type: 'error' }, { failed: '余额不足' }], // the message of the reply's envelope
  [{ type: 'success' }, { paid: 1 }], // 1: paid already
  [{}, { failed: '支付参数缺失，请稍后重试' }],
  [{ type: 'card' as 'error', config: { a: 1 }, message: '暂停支付' }, { failed: '暂停支付' }],
  [
    { type: 'pending', pay_scene: 'app', pay_channel: 'alipay', orderInfo: 'signed' },
    { provider: 'alipay', pay_config: 'signed' },
  ],
  [
    { type: 'pending', pay_scene: 'app', pay_channel: 'wechat', config: { order_info: 'signed' } },
    { provider: 'wxpay', pay_config: 'signed' },
  ],
  [{ type: 'pending', pay_scene: 'h5', pay_channel: 'wechat', config: 'signed' }, { failed: '暂不支持当前支付方式' }],
  [
    { type: 'alipayApp', config: 'signed' },
    { provider: 'alipay', pay_config: 'signed' },
  ],
  [
    { type: 'alipayApp', pay_url: 'https://qr.example/1' },
    { provider: 'alipay', pay_url: 'https://qr.example/1' },
  ],
  [{ type: 'alipayApp', config: { a: 1 } }, { failed: '支付宝支付参数格式错误，请检查接口返回' }],
  [
    { type: 'weixinApp', config: 'signed' },
    { provider: 'wxpay', pay_config: 'signed' },
  ],
  // WeChat expects the id under several names.
  [
    { type: 'weixinApp', config: { prepay_id: 'p', extra: 1 } },
    { provider: 'wxpay', pay_config: { prepay_id: 'p', extra: 1, prepayid: 'p', prepayId: 'p' } },
  ],
])('reads the payment reply %j as %j', (data, step) => {
  // Every row gets the same envelope message, which shows that it is used for `error` and not for
  // the other failures.
  expect(readPaymentStep({ data: data as RechargePaymentRecord, message: '余额不足' })).toEqual(step)
})

test('reads an order', () => {
  // A paid order with 0 beans and without a trade number, to check that 0 is shown as a number.
  const order: RechargeOrderRecord = {
    order_no: 'RCB1',
    amount_yuan: 12.5,
    beans_amount: 0,
    pay_channel: 'wechat',
    status: 'success',
    created_at: '',
    pay_time: '',
    trade_no: '',
  }
  expect(readRechargeOrder(order)).toMatchObject({
    orderNumber: 'RCB1',
    cents: 1250,
    beans: '0',
    payMethod: '微信支付',
    status: '支付成功',
    isPaid: true,
    tradeNumber: 'RCB1', // the order's number, because the payment has none
  })
  // The status is unknown to the app, so the server's own text is shown and the order isn't taken
  // as paid.
  expect(readRechargeOrder({ ...order, status: 'new' as 'pending', status_text: '处理中' })).toMatchObject({
    status: '处理中',
    isPaid: false,
  })
})
