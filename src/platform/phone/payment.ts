import { Capacitor } from '@capacitor/core'
import { CapacitorWechat } from '@capgo/capacitor-wechat'
import type { PaymentPlugin, PaymentProvider } from '../payment'
import { getPlugin } from '../plugins'
import { hasWechat, initializeWechat } from './wechat'

/** Part of the Android app. For iPhones, the app's operator has to add a plug-in of their own: see README.md. */
export interface AlipayPlugin {
  /** Resolves with Alipay's status code and a text for the user. 9000: paid. */
  pay: (order: { orderInfo: string }) => Promise<{ resultStatus: string; memo?: string }>
}

const getAlipay = () => getPlugin('orvappAlipay')

const FAILED_TEXT = '支付失败，请稍后重试'
/** Alipay's codes for an invalid order and for a cancelled payment. */
const RECOGNIZED_FAILURES = ['4000', '6001']
/** Alipay's codes for a running payment and for a lost connection: the user may have paid. */
const UNCLEAR_RESULTS = ['8000', '6004']

/** The payment providers, and whether each is available on this phone. */
const providers: Record<
  PaymentProvider,
  { isAvailable: () => Promise<boolean>; pay: (order: unknown) => Promise<void> }
> = {
  wxpay: {
    isAvailable: isWechatInstalled,
    pay: order => payWithWechat(Object(order) as Record<string, unknown>),
  },
  alipay: {
    isAvailable: async () => Boolean(getAlipay()),
    pay: order => payWithAlipay(String(order)),
  },
}

export const payment: PaymentPlugin = {
  async getProviders() {
    const names = Object.keys(providers) as PaymentProvider[]
    const available = await Promise.all(names.map(name => providers[name].isAvailable()))
    return { providers: names.filter((_, index) => available[index]) }
  },
  pay: ({ provider, orderInfo }) => providers[provider].pay(orderInfo),
}

async function isWechatInstalled() {
  if (!hasWechat(Capacitor.getPlatform())) return false
  try {
    await initializeWechat()
    return (await CapacitorWechat.isInstalled()).installed
  } catch {
    return false
  }
}

async function payWithAlipay(orderInfo: string) {
  const alipay = getAlipay()
  if (!alipay) throw new Error('当前环境不支持支付宝支付')
  const { resultStatus, memo } = await alipay.pay({ orderInfo }).catch(rethrowForUser)
  if (resultStatus === '9000') return
  if (UNCLEAR_RESULTS.includes(resultStatus))
    throw Object.assign(new Error('支付结果确认中，请勿重复付款，稍后再查看'), { isUnclear: true })
  // `isPaymentCancelled` and `explainPaymentFailure` look for this text.
  const code = RECOGNIZED_FAILURES.includes(resultStatus) && { errMsg: `Payment支付宝:${resultStatus}` }
  throw Object.assign(new Error(memo || FAILED_TEXT), code)
}

async function payWithWechat(order: Record<string, unknown>) {
  /** Servers spell these names differently. */
  const getText = (...names: string[]) => String(names.map(name => order[name]).find(value => value != null) ?? '')
  try {
    await initializeWechat()
    await CapacitorWechat.sendPaymentRequest({
      partnerId: getText('partnerid', 'partnerId'),
      prepayId: getText('prepayid', 'prepayId'),
      nonceStr: getText('noncestr', 'nonceStr'),
      timeStamp: getText('timestamp', 'timeStamp'),
      package: getText('package'),
      sign: getText('sign', 'paySign'),
    })
  } catch (error) {
    rethrowForUser(error)
  }
}

/** The plug-ins' messages are for developers. */
function rethrowForUser(error: unknown): never {
  if (/cancel/i.test(String(error))) throw error // `isPaymentCancelled` looks for this word
  console.warn('[payment] the plug-in failed', error)
  throw new Error(FAILED_TEXT)
}
