import { reactive, ref, shallowRef } from 'vue'
import { useTask } from '@/screen/useTask'
import { fetchOwnRecord } from '../people/ownRecord'
import { mayBePaid, showPaymentResult } from './pay'
import type { Payment, PaymentEnd } from './pay'
import { usePayWays } from './payWays'

/**
 * State of a `PaymentSheet`, for pages that sell one kind of thing:
 *
 *   const paying = usePaymentSheet(orderPayment, () => replacePage('…'))
 *   paying.begin(orderId, amount)
 *   <PaymentSheet :of="paying" />
 *
 * `done` runs when the payment succeeded or may still succeed. Failures are shown to the user. `refresh` runs when an
 * earlier payment of this kind has arrived, perhaps for another order. `price` loads the current price, for prices that
 * can change.
 */
export function usePaymentSheet<What>(payment: Payment<What>, done: (end: PaymentEnd) => unknown, refresh: () => unknown = () => done('paid')) {
  const purchase = shallowRef<{ what: What, amount: number | string, price?: () => Promise<number | string> }>()
  const open = ref(false)
  const way = ref('')
  const ways = usePayWays({ short: true })

  async function finish(end: PaymentEnd) {
    showPaymentResult(end)
    if (!mayBePaid(end)) return
    open.value = false
    fetchOwnRecord().catch(console.warn)
    await done(end)
  }
  payment.onArrival((what) => {
    if (purchase.value && payment.isSame(what, purchase.value.what)) open.value = false // another tap would pay again
    showPaymentResult('paid')
    return refresh()
  })

  async function readPrice() {
    const amount = await purchase.value!.price!()
    purchase.value = { ...purchase.value!, amount }
    return amount
  }

  const payTask = useTask(async (chosenWay: string) => {
    const { what, amount, price } = purchase.value!
    way.value = chosenWay
    try {
      await finish(await payment.pay(what, chosenWay, { amount, price: price && readPrice, isWanted: () => open.value }))
    } finally {
      way.value = ''
    }
  })

  return reactive({
    open,
    ways,
    /** The payment method that is being used now. */
    way,
    get amount() { return purchase.value?.amount ?? 0 },
    begin(what: What, amount: number | string, price?: () => Promise<number | string>) {
      purchase.value = { what, amount, price }
      open.value = true
      fetchOwnRecord().catch(console.warn)
    },
    pay: payTask.run,
    close() { open.value = false },
  })
}

/** Props for `PaymentSheet`. */
export type PaymentSheetState = Pick<ReturnType<typeof usePaymentSheet>, 'open' | 'close' | 'amount' | 'ways' | 'way' | 'pay'>
