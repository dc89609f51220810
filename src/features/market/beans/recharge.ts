import type { PayChannel } from '@/api/beans'
import { firstGiven, firstTruthy, isRecord, recordOf, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { toCents } from '@/domain/money/amount'
import type { PayWay } from '@/domain/money/payWays'
import type { PaymentProvider } from '@/platform/payment'
import { parseFigure } from '@/platform/typedFigure'

/** What the server sells beans for. */
export interface Offer {
  beansPerYuan: number
  /** In cents. */
  amounts: number[]
  ways: (PayWay & { value: PayChannel })[]
}

/** Whatever somebody types or the server writes: ￥10, 1,000. What can't be read, such as 1,5, is nothing, and so is 0. */
export const readCents = (value: unknown) => toCents(Math.abs(parseFigure(String(value ?? '')) ?? 0))

/** On, unless the server says no. */
function isOn(value: unknown) {
  if (typeof value === 'number') return value === 1
  return !['0', 'false', 'no', 'off'].includes(String(value ?? '').toLowerCase())
}

const amountOf = (item: unknown) => readCents(isRecord(item) ? firstGiven(item, 'amount_yuan', 'amount', 'price') : item)

export function readOffer(data?: unknown): Offer {
  const perYuan = Number(firstGiven(data, 'per_yuan') ?? Number.NaN)
  const amounts = valuesOf(data, 'amounts', 'amount_list', 'recharge_amounts', 'options', 'price_options')
    .map(list => Array.isArray(list) ? list.map(amountOf).filter(Boolean) : [])
    .find(({ length }) => length)
  return {
    beansPerYuan: Number.isFinite(perYuan) ? perYuan : 100,
    amounts: amounts ?? [100, 500, 1000, 2000, 3000, 5000],
    ways: [
      { value: 'alipay', label: '支付宝', disabled: !isOn(firstGiven(data, 'alipay_enabled')) },
      { value: 'wechat', label: '微信支付', disabled: !isOn(firstGiven(data, 'wechat_enabled')) },
    ],
  }
}

/** Whole beans without decimals. */
export function countBeans(cents: number, { beansPerYuan }: Offer) {
  const beans = cents * beansPerYuan / 100
  return Number.isInteger(beans) ? String(beans) : beans.toFixed(2)
}

/** What happens after the server has taken the order. */
type Step =
  | { failed: string }
  | { paid: 1 }
  | { provider: PaymentProvider, pay_config: unknown }
  /** Outside the app, which learns nothing of how it ends. */
  | { provider: 'alipay', pay_url: string }

const words = (record: unknown, ...names: string[]) => valuesOf(record, ...names).find(value => typeof value === 'string' && value.trim()) as string | undefined

/** WeChat wants some names in several spellings. */
const wechatNames: Record<string, string[]> = {
  appid: ['appid', 'app_id', 'appId'],
  appId: ['appId', 'app_id'],
  noncestr: ['noncestr', 'nonce_str', 'nonceStr'],
  nonceStr: ['nonceStr', 'nonce_str'],
  timestamp: ['timestamp', 'time_stamp', 'timeStamp'],
  timeStamp: ['timeStamp', 'timestamp', 'time_stamp'],
  partnerid: ['partnerid', 'partner_id'],
  partnerId: ['partnerId', 'partner_id'],
  prepayid: ['prepayid', 'prepay_id', 'prepayId'],
  prepayId: ['prepayId', 'prepay_id'],
  signType: ['signType', 'sign_type'],
  sign: ['sign', 'paySign', 'pay_sign'],
  paySign: ['paySign', 'pay_sign'],
}

function spellForWechat(config: Fields) {
  const spelled = Object.entries(wechatNames).map(([name, spellings]) => [name, firstTruthy(config, ...spellings)])
  return { ...config, ...Object.fromEntries(spelled.filter(([, value]) => value)) }
}

/** Reads the answer to a new order, with the envelope around it. */
export function readPaymentStep(envelope: { data?: unknown, message?: string, msg?: string }): Step {
  const answer = isRecord(envelope.data) ? envelope.data : {}
  const said = envelope.message || envelope.msg
  const own = firstTruthy(answer, 'message', 'msg') as string | undefined
  const type = firstTruthy(answer, 'type', 'status', 'pay_type')

  if (['ORDER_EXIST', 'EXTEND_ORDER', 'PAY_ERROR', 'error'].includes(String(type))) return { failed: said || '支付失败' }
  if (type === 'success') return { paid: 1 }

  const config = [answer.pay_params, answer.config, recordOf(answer, 'result').config, answer.orderInfo, answer.pay_info].find(Boolean)
  const fields = isRecord(config) ? config : {}
  if (typeof config !== 'string' && !Object.keys(fields).length) return { failed: own || '支付参数缺失，请稍后重试' }

  const waitsFor = (channel: PayChannel) => type === 'pending'
    && [answer.pay_scene, fields.pay_scene].includes('app') && [answer.pay_channel, fields.channel].includes(channel)
  if (['weixinApp', 'wechat', 'weixin'].includes(String(type)) || waitsFor('wechat')) {
    return { provider: 'wxpay', pay_config: typeof config === 'string' ? config : firstTruthy(fields, 'order_info') || spellForWechat(fields) }
  }
  if (['alipayApp', 'alipay', 'alipayQr'].includes(String(type)) || waitsFor('alipay')) {
    const find = (...names: string[]) => words(answer, ...names) ?? words(fields, ...names)
    const orderInfo = find('order_info', 'orderInfo', 'pay_info', 'order_string', 'orderStr', 'alipay_order_string')
    const url = find('qr_code', 'pay_url', 'redirect_url', 'url')
    if (orderInfo) return { provider: 'alipay', pay_config: orderInfo }
    return url ? { provider: 'alipay', pay_url: url } : { failed: '支付宝支付参数格式错误，请检查接口返回' }
  }
  return { failed: own || '暂不支持当前支付方式' }
}
