import { reactive, ref, shallowRef } from 'vue'
import type { PaymentStart } from '@/api/orders'
import { useTask } from '@/screen/useTask'
import { fetchOwnRecord } from '../people/ownRecord'
import { NO_RESULT, pay, tellEnd } from './pay'
import type { PaymentEnd } from './pay'
import { usePayWays } from './payWays'

/** Something that waits for its money. */
interface Debt {
  amount: number | string
  start: (way: string) => Promise<{ data: PaymentStart }>
  isPaid: () => Promise<boolean>
}

/**
 * The state of a `PaymentSheet`, for screens that pay what exists already:
 *
 *   const paying = usePaying(() => replacePage('…'))
 *   paying.begin({ amount, start: way => payOrder(id, way), isPaid })
 *   <PaymentSheet v-model:open="paying.open" :amount="paying.amount" :ways="paying.ways" :busy="paying.way" @pay="paying.pay" />
 *
 * `done` runs when the money is there, or on its way; why it isn't, the person has been told.
 */
export function usePaying(done: (end: PaymentEnd) => unknown) {
  const debt = shallowRef<Debt>()
  const open = ref(false)
  const way = ref('')
  const ways = usePayWays()
  let tried = false

  const task = useTask(async (chosen: string) => {
    const { start, isPaid } = debt.value!
    way.value = chosen
    const again = tried
    tried = true
    try {
      // The last attempt may have gone through without a word.
      const end = again && await isPaid() ? 'paid' : await pay(chosen, () => start(chosen), isPaid)
      tellEnd(end)
      if (end === 'cancelled' || typeof end === 'object') return
      open.value = false
      if (chosen === 'balance') fetchOwnRecord().catch(console.warn)
      await done(end)
    } finally {
      way.value = ''
    }
  }, NO_RESULT)

  return reactive({
    open,
    ways,
    /** The way that is under way. */
    way,
    get amount() { return debt.value?.amount ?? 0 },
    begin(next: Debt) {
      debt.value = next
      tried = false
      open.value = true
      fetchOwnRecord().catch(console.warn)
    },
    pay: task.run,
  })
}
