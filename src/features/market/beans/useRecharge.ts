import { computed, reactive, ref, shallowRef } from 'vue'
import { createComputeBeansRechargeOrder, getComputeBeansRechargeConfig, getComputeBeansRechargeOrderDetail } from '@/api/beans'
import type { PayChannel } from '@/api/beans'
import { isRecord } from '@/domain/fields'
import { readRechargeOrder } from '@/domain/market/rechargeOrder'
import { sayWhy, useMarketTask } from '@/domain/market/useMarketTask'
import { emitAppEvent } from '@/platform/events'
import { toast } from '@/platform/feedback'
import { openExternal } from '@/platform/openExternal'
import { onPageShow, switchTab, topPage, usePage } from '@/platform/pages'
import { getPaymentProviders, requestPayment } from '@/platform/payment'
import type { PaymentProvider } from '@/platform/payment'
import { useCurrent } from '@/screen/useCurrent'
import { explainPayment, readCents, readOffer, readPaymentStep } from './recharge'
import type { Offer, Step } from './recharge'

/** In ms: the provider tells the company's server by itself, mostly at once. */
const ASK_AGAIN = 1000
const MOST_TIMES = 5

const isMissing = { wxpay: '当前 App 未开通微信支付能力', alipay: '当前 App 未开通支付宝支付能力' }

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
      if (wanted()) void sayWhy(error, '充值配置获取失败')
    }
    if (!wanted()) return
    offer.value = found ?? readOffer()
    const { amounts, ways } = offer.value
    if (!amounts.includes(preset.value)) preset.value = amounts.includes(1000) ? 1000 : amounts[0]!
    if (!ways.some(({ value, disabled }) => value === way.value && !disabled)) way.value = ways.find(({ disabled }) => !disabled)?.value ?? ''
  }
  onPageShow(load)

  const cents = computed(() => isTyping.value ? readCents(typed.value) : preset.value)

  const isPaid = (orderNumber: string) =>
    getComputeBeansRechargeOrderDetail(orderNumber).then(({ data }) => readRechargeOrder(data).isPaid, () => false)

  /** The provider has the money; the beans are there when the server says so. */
  async function hasArrived(orderNumber: string) {
    for (let time = 0; orderNumber && time < MOST_TIMES; time++) {
      if (await isPaid(orderNumber)) return true
      await new Promise(resolve => setTimeout(resolve, ASK_AGAIN))
    }
    return false
  }

  function finish(words: string) {
    emitAppEvent('compute_beans_changed')
    toast(words, 'success')
    if (topPage() === page) void switchTab('/pages/user/index')
  }

  async function take(step: Step, orderNumber: string) {
    if ('failed' in step) return toast(step.failed)
    if ('paid' in step) return finish(step.paid)
    const providers = await getPaymentProviders().catch((error): PaymentProvider[] => {
      console.warn('[beans] nobody says who can take money', error)
      return []
    })
    if (!providers.includes(step.provider)) return toast(isMissing[step.provider])
    if ('url' in step) {
      if (!openExternal(encodeURI(step.url))) toast('无法打开支付宝支付链接，请稍后重试')
      return
    }
    try {
      await requestPayment(step)
    } catch (error) {
      // The provider's answer may have been lost on its way.
      if (!orderNumber || !await isPaid(orderNumber)) return toast(explainPayment(error))
    }
    finish(await hasArrived(orderNumber) ? '支付成功' : '支付成功，算力豆稍后到账')
  }

  const pay = useMarketTask(async () => {
    const envelope = await createComputeBeansRechargeOrder({ amount_yuan: cents.value / 100, pay_channel: way.value as PayChannel, pay_scene: 'app' })
    await take(readPaymentStep(envelope), isRecord(envelope.data) ? String(envelope.data.order_no ?? '') : '')
  }, '充值下单失败')

  return reactive({ offer, preset, typed, isTyping, way, cents, canPay: computed(() => cents.value > 0 && Boolean(way.value)), pay })
}
