import type { PaymentStart } from '@/api/orders'
import { showLoading, toast } from '@/platform/feedback'
import { getPaymentProviders, isPaymentCancelled, requestPayment } from '@/platform/payment'
import { explainFailure } from '@/screen/problem'
import { isLoginFailure } from '@/session/errors'

/** `unknown`: the money may be on its way, and only the server can tell later. */
export type PaymentEnd = 'paid' | 'cancelled' | 'unknown' | { failed: string }

/** In ms: the provider tells the company's server by itself, mostly at once. */
const ASK_AGAIN = 1000
const MOST_TIMES = 5

/** The money may be gone, and nobody can say it now. */
export const NO_RESULT = '没有收到支付结果，请稍后查看，先不要重复付款'

const providers = { wechat: ['wxpay', '微信支付'], alipay: ['alipay', '支付宝支付'] } as const

/**
 * Pays something that the server knows, and answers how that ended. Only the server says that it is paid:
 * it is asked after every failure too, for an answer may have been lost on its way.
 */
export async function pay(way: string, start: () => Promise<{ data: PaymentStart }>, isPaid: () => Promise<boolean>): Promise<PaymentEnd> {
  const ask = () => isPaid().catch(() => undefined)
  let started: PaymentStart
  try {
    started = (await start()).data
  } catch (error) {
    if (isLoginFailure(error)) throw error
    const paid = await ask()
    if (paid) return 'paid'
    // The balance is charged by this very call.
    return paid === undefined && way === 'balance' ? 'unknown' : { failed: await explainFailure(error, '支付失败，请稍后重试') }
  }
  if (started.paid) return 'paid'

  try {
    await payOutside(way, started.pay_config)
  } catch (error) {
    const paid = await ask()
    if (paid) return 'paid'
    if (isPaymentCancelled(error)) return 'cancelled'
    // The provider may have taken the money, and only its answer was lost.
    return { failed: paid === undefined ? NO_RESULT : await explainFailure(error, '支付失败，请稍后重试') }
  }
  const uncover = showLoading('正在确认支付结果')
  try {
    for (let time = 0; time < MOST_TIMES; time++) {
      if (await ask()) return 'paid'
      await new Promise((resolve) => { setTimeout(resolve, ASK_AGAIN) })
    }
    return 'unknown'
  } finally {
    uncover()
  }
}

/** For where no page says how a payment ended. */
export function tellEnd(end: PaymentEnd) {
  if (end === 'paid') return toast('支付成功', 'success')
  if (end === 'cancelled') return toast('取消支付')
  toast(end === 'unknown' ? '支付结果确认中，请稍后查看' : end.failed)
}

async function payOutside(way: string, orderInfo: unknown) {
  const [provider, name] = providers[way as keyof typeof providers] ?? []
  if (!provider) throw new Error('暂不支持当前支付方式')
  if (!(await getPaymentProviders()).includes(provider)) throw new Error(`当前 App 未开通${name}能力`)
  await requestPayment({ provider, orderInfo })
}
