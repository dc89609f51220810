import { computed, readonly, ref, shallowRef, watch } from 'vue'
import type { Component, Ref } from 'vue'
import IconWallet from '~icons/ph/wallet-fill'
import IconWechat from '~icons/ph/wechat-logo-fill'
import { isAppInForeground } from '@/platform/lifecycle'
import { getPaymentProviders } from '@/platform/payment'
import type { PaymentProvider } from '@/platform/payment'
import { useAppStore } from '@/session/store'
import { useRemoteConfig } from '@/session/useRemoteConfig'
import { UNKNOWN } from '../market/numbers'
import { fetchOwnProfile } from '../people/ownProfile'
import { formatYuanWithCents, toCents } from './amount'

interface MethodDescription {
  label: string
  hint?: string
  /** Provider outside the app. */
  provider?: PaymentProvider
  /** The operators' switch that enables this method. A method without a switch is always enabled. */
  switch?: 'alipay_open' | 'yue_pay_status'
  /** An icon, or a character that is shown as one. */
  icon: Component | string
  /** The server's `pay_type` numbers for this method. */
  payTypes: readonly number[]
}

export type PaymentMethodName = 'wechat' | 'alipay' | 'balance'

/** In display order. */
export const paymentMethods = {
  wechat: { label: '微信支付', hint: '微信快捷支付', provider: 'wxpay', icon: IconWechat, payTypes: [1, 2, 3] },
  alipay: { label: '支付宝支付', provider: 'alipay', switch: 'alipay_open', icon: '支', payTypes: [4, 5] },
  balance: { label: '余额支付', switch: 'yue_pay_status', icon: IconWallet, payTypes: [0] },
} satisfies Record<PaymentMethodName, MethodDescription>

/** Undefined for an unknown name. */
export const findPaymentMethod = (name: string) => (paymentMethods as Partial<Record<string, MethodDescription>>)[name]

/** A payment method, ready to show. */
export interface PaymentMethod {
  value: PaymentMethodName
  label: string
  /** Second line: 微信快捷支付, 可用余额:¥860.50 */
  hint?: string
  disabled?: boolean
}

export const NO_PAYMENT_METHOD = '此设备没有可用的支付方式，请在其他设备上付款'

const descriptions = Object.values<MethodDescription>(paymentMethods)

/** 微信支付 */
export const getProviderName = (provider: PaymentProvider) =>
  descriptions.find(method => method.provider === provider)?.label ?? ''

/** Payment providers that are available on this device. All of them until that is known. */
const providers = shallowRef<readonly PaymentProvider[]>(descriptions.flatMap(({ provider }) => provider ?? []))

/** The available providers. Checked again when the user returns to the app, because they may have installed one. */
export function useProviders() {
  async function update(isInFront: boolean) {
    if (isInFront) providers.value = await getAvailableProviders()
  }
  watch(isAppInForeground, update, { immediate: true })
  return readonly(providers)
}

/** None if they can't be read. */
export async function getAvailableProviders(): Promise<PaymentProvider[]> {
  try {
    return await getPaymentProviders()
  } catch (error) {
    console.warn('[payment] the providers of this device could not be read', error)
    return []
  }
}

/** The selected payment method, by default the first available one; empty when there is none. */
export function useSelectedPaymentMethod(methods: Readonly<Ref<readonly Pick<PaymentMethod, 'value' | 'disabled'>[]>>) {
  const selected = ref('')
  return computed({
    get() {
      const enabledMethods = methods.value.filter(({ disabled }) => !disabled)
      return (enabledMethods.find(({ value }) => value === selected.value) ?? enabledMethods[0])?.value ?? ''
    },
    set(value: string) {
      selected.value = value
    },
  })
}

/**
 * Payment methods that this device supports and operators have enabled. With `short`, an empty balance shows only its
 * label 可用余额. `fetchOwnProfile` updates the balance.
 */
export function usePaymentMethods({ short = false } = {}) {
  const store = useAppStore()
  const switches = useRemoteConfig('alipay_open', 'yue_pay_status')
  const availableProviders = useProviders()

  function describeBalance() {
    const { now_money } = store.user
    const cents = toCents(now_money === '' ? 0 : now_money) // an empty balance is 0, a missing one isn't loaded yet
    if (short && !cents) return '可用余额:'
    return `可用余额:${Number.isNaN(cents) ? UNKNOWN : `¥${formatYuanWithCents(cents)}`}`
  }

  const isEnabled = (method: MethodDescription) => !method.switch || switches[method.switch] === 1
  const isSupported = ({ provider }: MethodDescription) => !provider || availableProviders.value.includes(provider)
  const allMethods = Object.entries(paymentMethods) as [PaymentMethodName, MethodDescription][]
  return computed<PaymentMethod[]>(() => {
    const availableMethods = allMethods.filter(([, method]) => isEnabled(method) && isSupported(method))
    return availableMethods.map(([value, { label, hint }]) => ({
      value,
      label,
      hint: value === 'balance' ? describeBalance() : hint,
    }))
  })
}

/**
 * Reloads the balance (or commission) before reporting that it is too low. If that fails, returns true: the server
 * decides.
 */
export async function isBalanceSufficient(price: unknown, balanceField: 'now_money' | 'brokerage_price' = 'now_money') {
  const isEnough = () => toCents(useAppStore().user[balanceField] || 0) >= toCents(price)
  return isEnough() || fetchOwnProfile().then(isEnough, () => true)
}
