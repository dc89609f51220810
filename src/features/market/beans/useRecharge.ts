import { computed, reactive, ref, shallowRef } from 'vue'
import { getComputeBeansRechargeConfig } from '@/api/beans'
import type { PayChannel } from '@/api/beans'
import { mayBePaid, tellEnd } from '@/domain/money/pay'
import { emitAppEvent } from '@/platform/events'
import { toast } from '@/platform/feedback'
import { onPageShow, switchTab, topPage, usePage } from '@/platform/pages'
import { explainFailure } from '@/screen/problem'
import { useCurrent } from '@/screen/useCurrent'
import { useTask } from '@/screen/useTask'
import { isLoginFailure } from '@/session/errors'
import { beansPayment } from './payment'
import { readCents, readOffer } from './recharge'
import type { Offer } from './recharge'

/** Buys beans: one of the offered amounts, or one that the person types. */
export function useRecharge() {
  const page = usePage()
  const offer = shallowRef<Offer>()
  const preset = ref(1000)
  const typed = ref('')
  const isTyping = ref(false)
  const way = ref<PayChannel | ''>('')
  const current = useCurrent()

  async function load() {
    const wanted = current.begin()
    let found = offer.value
    try {
      found = readOffer((await getComputeBeansRechargeConfig()).data)
    } catch (error) {
      if (wanted() && !isLoginFailure(error)) toast(await explainFailure(error, '充值配置获取失败'))
    }
    if (!wanted()) return
    offer.value = found ?? readOffer()
    const { amounts, ways } = offer.value
    if (!amounts.includes(preset.value)) preset.value = amounts.includes(1000) ? 1000 : amounts[0]!
    if (!ways.some(({ value, disabled }) => value === way.value && !disabled)) way.value = ways.find(({ disabled }) => !disabled)?.value ?? ''
  }
  onPageShow(load)

  const cents = computed(() => isTyping.value ? readCents(typed.value) : preset.value)

  const pay = useTask(async () => {
    const end = await beansPayment.pay({ cents: cents.value }, way.value)
    tellEnd(end)
    if (!mayBePaid(end)) return
    emitAppEvent('compute_beans_changed')
    if (topPage() === page) void switchTab('/pages/user/index')
  })

  return reactive({ offer, preset, typed, isTyping, way, cents, canPay: computed(() => cents.value > 0 && Boolean(way.value)), pay })
}
