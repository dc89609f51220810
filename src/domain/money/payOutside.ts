import { openExternal } from '@/platform/openExternal'
import { getPaymentProviders, requestPayment } from '@/platform/payment'
import type { PaymentProvider } from '@/platform/payment'
import { explainFailure } from '@/screen/problem'
import { findWay, payWays } from './payWays'

/** What the server sends along for the provider, or the provider's own page. */
export interface Bill {
  provider?: PaymentProvider
  pay_config?: unknown
  pay_url?: string
}

export const NOT_PAID = '支付失败，请稍后重试'

const nameOf = (provider: PaymentProvider) => Object.values(payWays).find(way => way.provider === provider)?.label ?? ''

/** Who takes the money; or why nobody can, in words. */
export async function findProvider(way: string, { provider = findWay(way)?.provider }: Bill) {
  if (!provider) return { problem: '暂不支持当前支付方式' }
  const known = await getPaymentProviders().catch((error): PaymentProvider[] => {
    console.warn('[payment] nobody says who can take money', error)
    return []
  })
  return known.includes(provider) ? { provider } : { problem: `当前 App 未开通${nameOf(provider)}能力` }
}

export async function payOutside(provider: PaymentProvider, { pay_config, pay_url }: Bill) {
  if (!pay_url) return requestPayment({ provider, orderInfo: pay_config })
  if (!openExternal(encodeURI(pay_url))) throw new Error(`无法打开${nameOf(provider)}链接，请稍后重试`)
}

/** Why a provider hasn't taken the money. */
export function explainPayment(error: unknown) {
  const { errMsg } = Object(error) as { errMsg?: string }
  return /Payment\s*支付宝:4000|商家订单参数异常/i.test(errMsg ?? '') ? '支付宝订单参数异常，请联系后端检查订单串和签名' : explainFailure(error, NOT_PAID)
}
