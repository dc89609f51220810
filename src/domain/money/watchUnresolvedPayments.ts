import { emitAppEvent } from '@/platform/events'
import { whilePageShows } from '@/platform/pages'
import { getServerTime } from '@/platform/serverTime'
import { getAge } from '@/session/createAttemptLog'
import type { ServerAnswer } from './nextPayment'
import { REPLACED } from './paymentLog'
import type { PaymentAttempt, PaymentLog } from './paymentLog'
import { showPaymentResult } from './paymentResult'
import { checkPrevious } from './previousPayment'
import type { PaymentConfig } from './purchase'

/** Milliseconds between checks while a page is visible. */
const CHECK_INTERVAL = 3000
/** Milliseconds during which a payment is still checked that was cancelled or has failed. */
const FAILED_CHECK_TTL = 10_000

/** `checkedAt`: the last check since the page became visible. */
function isDue(payment: PaymentAttempt, checkedAt = 0) {
  const age = getAge(payment)
  if (payment.state === 'paid' || (payment.state === 'failed' && age > FAILED_CHECK_TTL)) return false
  const pause = age / 60 // a payment from an hour ago is checked once a minute
  return getServerTime() - checkedAt >= pause
}

/** Whether to tell the user that the order is closed. */
function isBadNews({ state }: PaymentAttempt, answer: ServerAnswer) {
  if (answer === 'gone') return state === 'pending' // they expect a success
  return answer === 'refunded' && state !== 'failed' // they may have paid, and get their money back
}

/**
 * Checks all unresolved payments of one kind while the page is visible. Runs `onPaid` with the item when money has
 * arrived, and tells the user if their order is closed.
 */
export function watchUnresolvedPayments<Item>(
  { loadAttempts, getStored, runningScopes }: PaymentLog,
  config: PaymentConfig<Item>,
  onPaid: (item: Item) => unknown,
) {
  async function check(key: string, payment: PaymentAttempt) {
    const stored = getStored(key)
    const { answer, result } = await checkPrevious(payment, { ...config, stored })
    if (answer === 'paid') {
      const hasNext = stored.get() !== undefined // `checkPrevious` has removed this one
      const remembersSuccess = config.askBeforeRepeating !== undefined && !hasNext
      if (remembersSuccess) stored.save({ ...payment, at: getServerTime(), state: 'paid' })
      onPaid(payment.item as Item)
    } else if (isBadNews(payment, answer)) {
      showPaymentResult(result!)
      emitAppEvent('page_invalidated')
    }
  }

  let isChecking = false
  /** By the key of the stored payment, in milliseconds. */
  const checkTimes = new Map<string, number>()
  async function checkAll() {
    if (isChecking) return
    isChecking = true
    for (const key of Object.keys(loadAttempts())) {
      const payment = getStored(key).get()
      const isRunning = runningScopes.has(key.replace(REPLACED, ''))
      if (!payment || isRunning || !isDue(payment, checkTimes.get(key))) continue
      checkTimes.set(key, getServerTime())
      await check(key, payment).catch(console.warn)
    }
    isChecking = false
  }

  whilePageShows(() => {
    checkTimes.clear()
    const timer = setInterval(checkAll, CHECK_INTERVAL)
    return () => clearInterval(timer)
  })
}
