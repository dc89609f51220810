import { computed, reactive, ref, toRef, watch } from 'vue'
import { getComputeBeansRechargeConfig } from '@/api/beans'
import { mayBePaid, showPaymentResult } from '@/domain/money/pay'
import type { PaymentResult } from '@/domain/money/pay'
import { paymentMethods, useSelectedPaymentMethod, useProviders } from '@/domain/money/paymentMethods'
import { emitAppEvent } from '@/platform/events'
import { onPageShow, switchTab, topPage, usePage } from '@/platform/pages'
import { showError } from '@/screen/showError'
import { useDraft } from '@/screen/useDraft'
import { useLoad } from '@/screen/useLoad'
import { useTask } from '@/screen/useTask'
import { beansPayment } from './beansPayment'
import { readCents, readOffer } from './recharge'

/** The amount that is selected first, if it is offered. In cents. */
const DEFAULT_AMOUNT = 1000

/** Buys beans, for an offered amount or a typed one. */
export function useRecharge() {
  const page = usePage()
  /** The selected one of the offered amounts, in cents. */
  const offeredAmount = ref(DEFAULT_AMOUNT)
  const draft = reactive({ typed: '' }) // the field name is stored on the phone
  const { whileSending, isBeingSent, finishSending, removeDraft, startDraft } = useDraft('beans_recharge', draft, {
    onAccepted(_result, newInput) {
      draft.typed = ''
      startDraft(newInput) // the page stays open if the user has opened another one
    },
  })
  /** The typed amount counts, not an offered one. */
  const isCustomAmount = ref(Boolean(draft.typed))

  const config = useLoad(getComputeBeansRechargeConfig, {
    lazy: true,
    onFailure: error => showError(error, '充值配置获取失败'),
  })
  onPageShow(config.reload)
  /** Default prices if the server's can't be loaded. */
  const offer = computed(() => (config.data || config.problem ? readOffer(config.data) : undefined))
  // The selected amount may no longer be offered.
  watch(offer, newOffer => {
    if (!newOffer || newOffer.amounts.includes(offeredAmount.value)) return
    offeredAmount.value = newOffer.amounts.includes(DEFAULT_AMOUNT) ? DEFAULT_AMOUNT : newOffer.amounts[0]!
  })
  const providers = useProviders()
  /** The offered payment methods that this device supports. */
  const methods = computed(
    () => offer.value?.methods.filter(({ value }) => providers.value.includes(paymentMethods[value].provider)) ?? [],
  )
  const selectedMethod = useSelectedPaymentMethod(methods)

  const cents = computed(() => (isCustomAmount.value ? readCents(draft.typed) : offeredAmount.value))

  function finish(result: PaymentResult) {
    showPaymentResult(result)
    if (!mayBePaid(result)) return
    emitAppEvent('compute_beans_changed')
    if (topPage() === page) void switchTab('/pages/user/index') // unless the user has opened another page meanwhile
  }
  async function payAmount() {
    const amount = cents.value
    // The user may choose another amount before the request.
    const shouldContinue = () => cents.value === amount
    const result = await beansPayment.pay({ cents: amount }, selectedMethod.value, { shouldContinue })
    if (mayBePaid(result)) finishSending()
    finish(result)
  }
  const pay = useTask(() => whileSending(payAmount), undefined, { isRunningElsewhere: isBeingSent })
  // The money may also arrive after the app has stopped waiting for it.
  beansPayment.onPaidLater(() => {
    removeDraft()
    finish('paid')
  })

  return reactive({
    offer,
    methods,
    selectedMethod,
    offeredAmount,
    typedAmount: toRef(draft, 'typed'),
    isCustomAmount,
    cents,
    canPay: computed(() => cents.value > 0 && Boolean(selectedMethod.value)),
    pay,
  })
}
