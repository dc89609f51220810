import { computed, reactive, ref, toRef, watch } from 'vue'
import { getComputeBeansRechargeConfig } from '@/api/beans'
import { isPaidOrPending, showPaymentResult } from '@/domain/money/pay'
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

/** Buys beans, for an offered amount or a typed one. */
export function useRecharge() {
  const page = usePage()
  /** The chosen offered amount, in cents. */
  const preset = ref(1000)
  const draft = reactive({ typed: '' }) // stored on the phone
  const { removeDraft } = useDraft('beans_recharge', '', draft)
  const isTyping = ref(Boolean(draft.typed))

  const config = useLoad(getComputeBeansRechargeConfig, { lazy: true, onFailure: error => showError(error, '充值配置获取失败') })
  onPageShow(config.reload)
  /** Default prices if the server's can't be loaded. */
  const offer = computed(() => config.data || config.problem ? readOffer(config.data) : undefined)
  watch(offer, (newOffer) => {
    const { amounts } = newOffer!
    if (!amounts.includes(preset.value)) preset.value = amounts.includes(1000) ? 1000 : amounts[0]!
  })
  const providers = useProviders()
  const ways = computed(() => offer.value?.ways.filter(({ value }) => providers.value.includes(paymentMethods[value].provider)) ?? [])
  const way = useSelectedPaymentMethod(ways)

  const cents = computed(() => isTyping.value ? readCents(draft.typed) : preset.value)

  function finish(end: PaymentResult) {
    showPaymentResult(end)
    if (!isPaidOrPending(end)) return
    removeDraft()
    emitAppEvent('compute_beans_changed')
    if (topPage() === page) void switchTab('/pages/user/index')
  }
  const pay = useTask(async () => finish(await beansPayment.pay({ cents: cents.value }, way.value)))
  beansPayment.onPaid(() => finish('paid'))

  return reactive({ offer, ways, preset, typed: toRef(draft, 'typed'), isTyping, way, cents, canPay: computed(() => cents.value > 0 && Boolean(way.value)), pay })
}
