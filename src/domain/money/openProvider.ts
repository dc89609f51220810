import { openExternal } from '@/platform/openExternal'
import { isPaymentCancelled, isPaymentUnclear, requestPayment } from '@/platform/payment'
import type { PaymentProvider } from '@/platform/payment'
import { waitForSilentReturn } from '@/platform/waitForSilentReturn'
import { explainFailure } from '@/screen/problem'
import { getAvailableProviders, findPaymentMethod, paymentMethods } from './paymentMethods'

/** Data for the provider's app, or the URL of its website. */
export interface ProviderParams {
  provider?: PaymentProvider
  pay_config?: unknown
  pay_url?: string
}

export const PAYMENT_FAILED = '支付失败，请稍后重试'

const getProviderName = (provider: PaymentProvider) => Object.values(paymentMethods).find(method => method.provider === provider)?.label ?? ''

/** Returns the provider, or the reason why this device can't use it. */
export async function resolveProvider(method: string, { provider = findPaymentMethod(method)?.provider }: ProviderParams) {
  if (!provider) return { unavailableReason: '暂不支持当前支付方式' }
  return (await getAvailableProviders()).includes(provider) ? { provider } : { unavailableReason: `当前 App 未开通${getProviderName(provider)}能力` }
}

/**
 * Milliseconds. Browsers don't report whether the provider's website has opened. If the user is still in the app after this
 * time, it counts as not opened.
 */
const OPEN_TIMEOUT = 5000

/** What the provider says about a payment. `unclear`: it can't tell, and the user may have paid. */
export interface ProviderReport {
  outcome: 'paid' | 'unclear' | 'cancelled' | 'failed'
  error?: unknown
}

function readProviderError(error: unknown): ProviderReport {
  if (isPaymentCancelled(error)) return { outcome: 'cancelled', error }
  return { outcome: isPaymentUnclear(error) ? 'unclear' : 'failed', error }
}

const toReport = (result: Promise<void>) => result.then((): ProviderReport => ({ outcome: 'paid' }), readProviderError)

/**
 * Opens the provider's app, or its website if the server sent a `pay_url`. A website that has opened never reports
 * anything. `silentReturn` resolves when the user returns without a report, or if the website doesn't open.
 */
export function openProvider(provider: PaymentProvider, { pay_config, pay_url }: ProviderParams) {
  if (!pay_url) {
    const result = requestPayment({ provider, orderInfo: pay_config })
    return { pendingReport: toReport(result), silentReturn: waitForSilentReturn(result) }
  }
  const result = openExternal(encodeURI(pay_url)) ? new Promise<void>(() => {}) : Promise.reject(new Error(`无法打开${getProviderName(provider)}链接，请稍后重试`))
  return { pendingReport: toReport(result), silentReturn: waitForSilentReturn(result, OPEN_TIMEOUT) }
}

/** Text for a failed payment. */
export function explainPaymentFailure(error: unknown) {
  const { errMsg } = Object(error) as { errMsg?: string }
  // Alipay's error 4000: the order data from our server is invalid.
  const isInvalidOrder = /Payment\s*支付宝:4000|商家订单参数异常/i.test(errMsg ?? '')
  return isInvalidOrder ? '支付宝订单参数异常，请联系后端检查订单串和签名' : explainFailure(error, PAYMENT_FAILED)
}
