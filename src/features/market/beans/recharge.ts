import type { PayChannel, RechargeOfferRecord, RechargePaymentRecord } from '@/api/beans'
import { pickTruthy, isRecord } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { toCents } from '@/domain/money/amount'
import type { PaymentMethod } from '@/domain/money/paymentMethods'
import type { PaymentProvider } from '@/platform/payment'
import { parseTypedNumber } from '@/platform/typedNumber'
import type { ApiEnvelope } from '@/session/request'

/** Prices and payment methods for beans. */
export interface RechargeOffer {
  beansPerYuan: number
  /** Cents. */
  amounts: number[]
  methods: (PaymentMethod & { value: PayChannel })[]
}

/**
 * Converts an amount in yuan, typed or by the server, such as ￥10 or 1,000. A minus sign is ignored. Returns 0 for an
 * unreadable amount, such as 1,5.
 */
export const readCents = (value: unknown) => toCents(Math.abs(parseTypedNumber(String(value ?? '')) ?? 0))

/** Missing fields get default values. */
export function readOffer({
  per_yuan = 100,
  amounts = [],
  alipay_enabled,
  wechat_enabled,
}: Partial<RechargeOfferRecord> = {}): RechargeOffer {
  const cents = amounts.map(readCents).filter(Boolean)
  return {
    beansPerYuan: per_yuan,
    amounts: cents.length ? cents : [100, 500, 1000, 2000, 3000, 5000],
    methods: [
      { value: 'alipay', label: '支付宝', disabled: alipay_enabled === false },
      { value: 'wechat', label: '微信支付', disabled: wechat_enabled === false },
    ],
  }
}

/** The number of beans for an amount: 1230, or 12.50. */
export function formatBeans(cents: number, { beansPerYuan }: RechargeOffer) {
  const beans = (cents * beansPerYuan) / 100
  return Number.isInteger(beans) ? String(beans) : beans.toFixed(2)
}

/** The next step after the server has created the order. */
type PaymentStep =
  | { failed: string }
  /** Nothing left to pay. 1 as in the server's `PaymentStart`. */
  | { paid: 1 }
  | { provider: PaymentProvider; pay_config: unknown }
  /** Paid outside of the app, which doesn't learn the result. */
  | { provider: 'alipay'; pay_url: string }

/** WeChat expects some fields under several names. Lists the server's names for each, in the order of preference. */
const wechatAliases: Record<string, string[]> = {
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

function addWechatAliases(config: Fields) {
  const fields = Object.entries(wechatAliases).map(([name, serverNames]) => [name, pickTruthy(config, ...serverNames)])
  return { ...config, ...Object.fromEntries(fields.filter(([, value]) => value)) }
}

type Payment = Partial<RechargePaymentRecord>
type OrderReply = Omit<ApiEnvelope<RechargePaymentRecord | null>, 'status'>

/** Reads the reply to a new order. */
export function readPaymentStep({ data, message, msg }: OrderReply): PaymentStep {
  const payment: Payment = data ?? {}
  if (payment.type === 'error') return { failed: message || msg || '支付失败' }
  if (payment.type === 'success') return { paid: 1 }
  if (!hasPaymentData(payment)) return { failed: payment.message || '支付参数缺失，请稍后重试' }
  switch (findChannel(payment)) {
    case 'wechat':
      return readWechatStep(payment)
    case 'alipay':
      return readAlipayStep(payment)
    default:
      return { failed: payment.message || '暂不支持当前支付方式' }
  }
}

function hasPaymentData({ config, orderInfo, pay_url }: Payment) {
  const hasConfig = isRecord(config) ? Object.keys(config).length > 0 : typeof config === 'string' && config !== ''
  return hasConfig || Boolean(orderInfo || pay_url)
}

/** Undefined for a payment that the app can't make. */
function findChannel({ type, pay_scene, pay_channel }: Payment): PayChannel | undefined {
  if (type === 'weixinApp') return 'wechat'
  if (type === 'alipayApp') return 'alipay'
  return type === 'pending' && pay_scene === 'app' ? pay_channel : undefined
}

function readWechatStep({ config, orderInfo }: Payment): PaymentStep {
  const signedOrder = typeof config === 'string' ? config : pickTruthy(config, 'order_info') || orderInfo
  return { provider: 'wxpay', pay_config: signedOrder || addWechatAliases(isRecord(config) ? config : {}) }
}

function readAlipayStep({ config, orderInfo, pay_url }: Payment): PaymentStep {
  const signedOrder = orderInfo || (typeof config === 'string' && config)
  if (signedOrder) return { provider: 'alipay', pay_config: signedOrder }
  return pay_url ? { provider: 'alipay', pay_url } : { failed: '支付宝支付参数格式错误，请检查接口返回' }
}
