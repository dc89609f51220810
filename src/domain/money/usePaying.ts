import { reactive, ref, shallowRef } from 'vue'
import { useTask } from '@/screen/useTask'
import { fetchOwnRecord } from '../people/ownRecord'
import { mayBePaid, tellEnd } from './pay'
import type { Payment, PaymentEnd } from './pay'
import { usePayWays } from './payWays'

/**
 * The state of a `PaymentSheet`, for screens that pay one kind of thing:
 *
 *   const paying = usePaying(orderPayment, () => replacePage('…'))
 *   paying.begin(orderId, amount)
 *   <PaymentSheet :of="paying" />
 *
 * `done` runs when the money is there, or on its way; why it isn't, the person has been told. `refresh` runs when money has
 * come that was paid earlier, perhaps for another thing of this kind. Where the price can change after it was read, `price`
 * reads it again.
 */
export function usePaying<What>(payment: Payment<What>, done: (end: PaymentEnd) => unknown, refresh: () => unknown = () => done('paid')) {
  const debt = shallowRef<{ what: What, amount: number | string, price?: () => Promise<number | string> }>()
  const open = ref(false)
  const way = ref('')
  const ways = usePayWays({ short: true })

  async function finish(end: PaymentEnd) {
    tellEnd(end)
    if (!mayBePaid(end)) return
    open.value = false
    fetchOwnRecord().catch(console.warn)
    await done(end)
  }
  payment.onArrival((what) => {
    if (debt.value && payment.isSame(what, debt.value.what)) open.value = false // the next tap there would pay again
    tellEnd('paid')
    return refresh()
  })

  async function readPrice() {
    const amount = await debt.value!.price!()
    debt.value = { ...debt.value!, amount }
    return amount
  }

  const task = useTask(async (chosen: string) => {
    const { what, amount, price } = debt.value!
    way.value = chosen
    try {
      await finish(await payment.pay(what, chosen, { amount, price: price && readPrice, isWanted: () => open.value }))
    } finally {
      way.value = ''
    }
  })

  return reactive({
    open,
    ways,
    /** The way that is under way. */
    way,
    get amount() { return debt.value?.amount ?? 0 },
    begin(what: What, amount: number | string, price?: () => Promise<number | string>) {
      debt.value = { what, amount, price }
      open.value = true
      fetchOwnRecord().catch(console.warn)
    },
    pay: task.run,
    close() { open.value = false },
  })
}

/** What the sheet has to know. */
export type Paying = Pick<ReturnType<typeof usePaying>, 'open' | 'close' | 'amount' | 'ways' | 'way' | 'pay'>
