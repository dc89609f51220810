import { reactive, ref, shallowRef } from 'vue'
import { useReload } from '@/screen/useReload'
import { useTask } from '@/screen/useTask'
import { fetchOwnProfile } from '../people/ownProfile'
import { mayBePaid, showPaymentResult } from './pay'
import type { Payment, PaymentResult } from './pay'
import { usePaymentMethods } from './paymentMethods'

interface PurchaseOptions {
  /** Loads the current price, for prices that can change. */
  price?: () => Promise<number | string>
  /** What the amount is for, if the page doesn't say it. */
  note?: string
}

interface SheetPurchase<Item> extends PurchaseOptions {
  item: Item
  amount: number | string
}

/**
 * State of a `PaymentSheet`, for pages that sell one kind of item:
 *
 *   const paymentSheet = usePaymentSheet(orderPayment, () => replacePage('…'))
 *   paymentSheet.show(orderId, amount)
 *   <PaymentSheet :state="paymentSheet" />
 *
 * `onFinished` runs when the payment succeeded or may still succeed. Failures are shown to the user. `onEarlierPayment`
 * runs when the money of an earlier payment has arrived, perhaps for another order.
 */
export function usePaymentSheet<Item>(
  payment: Payment<Item>,
  onFinished: (result: PaymentResult) => unknown,
  onEarlierPayment: () => unknown = () => onFinished('paid'),
) {
  const purchase = shallowRef<SheetPurchase<Item>>()
  const open = ref(false)
  const runningMethod = ref('')
  const methods = usePaymentMethods({ short: true }) // `short`: shows no amount when the balance is empty

  function updateBalance() {
    fetchOwnProfile().catch(console.warn)
  }
  function updateShownBalance() {
    if (open.value) updateBalance()
  }
  useReload(updateShownBalance, { onReturn: true }) // a new login replaces the profile by one without the balance

  async function finish(result: PaymentResult) {
    showPaymentResult(result)
    if (!mayBePaid(result)) return
    open.value = false
    updateBalance()
    await onFinished(result)
  }
  function finishEarlierPayment(item: Item) {
    const isShown = purchase.value !== undefined && payment.haveSameScope(item, purchase.value.item)
    if (isShown) open.value = false // another tap would pay again
    showPaymentResult('paid')
    return onEarlierPayment()
  }
  payment.onPaidLater(finishEarlierPayment)

  /** Loads the current price, and shows it in the sheet. */
  async function updatePrice() {
    const amount = await purchase.value!.price!()
    purchase.value = { ...purchase.value!, amount }
    return amount
  }

  const payTask = useTask(async (method: string) => {
    const { item, amount, price } = purchase.value!
    const options = { amount, price: price && updatePrice, shouldContinue: () => open.value }
    runningMethod.value = method
    try {
      await finish(await payment.pay(item, method, options))
    } finally {
      runningMethod.value = ''
    }
  })

  return reactive({
    open,
    methods,
    /** The payment method of the running payment; otherwise empty. */
    runningMethod,
    get amount() {
      return purchase.value?.amount ?? 0
    },
    get note() {
      return purchase.value?.note
    },
    /** Opens the sheet. */
    show(item: Item, amount: number | string, options: PurchaseOptions = {}) {
      purchase.value = { item, amount, ...options }
      open.value = true
      updateBalance()
    },
    pay: payTask.run,
    close() {
      open.value = false
    },
  })
}

/** The prop `state` of `PaymentSheet`. */
export type PaymentSheetState = Omit<ReturnType<typeof usePaymentSheet>, 'show'>
