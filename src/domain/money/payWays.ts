import { computed, readonly, ref, shallowRef, watch } from 'vue'
import type { Component, Ref } from 'vue'
import { appInFront } from '@/platform/lifecycle'
import { getPaymentProviders } from '@/platform/payment'
import type { PaymentProvider } from '@/platform/payment'
import { useAppStore } from '@/session/store'
import { useSwitches } from '@/session/switches'
import IconWallet from '~icons/ph/wallet-fill'
import IconWechat from '~icons/ph/wechat-logo-fill'
import { fetchOwnRecord } from '../people/ownRecord'
import { formatCents, toCents } from './amount'

interface Way {
  label: string
  hint?: string
  /** Who takes the money outside the app. */
  provider?: PaymentProvider
  /** With which operators offer it; the first is always there. */
  switch?: 'alipay_open' | 'yue_pay_status'
  /** Its mark, drawn or written. */
  mark: Component | string
  /** By which numbers the server calls it in a result. */
  numbers: readonly [number, ...number[]]
}

export type WayName = 'wechat' | 'alipay' | 'balance'

/** Every way to pay, in the order in which they are offered. Whoever names one, marks it or hands money over asks here. */
export const payWays: Readonly<Record<'balance', Way> & Record<Exclude<WayName, 'balance'>, Way & Required<Pick<Way, 'provider'>>>> = {
  wechat: { label: '微信支付', hint: '微信快捷支付', provider: 'wxpay', mark: IconWechat, numbers: [1, 2, 3] },
  alipay: { label: '支付宝支付', provider: 'alipay', switch: 'alipay_open', mark: '支', numbers: [4, 5] },
  balance: { label: '余额支付', switch: 'yue_pay_status', mark: IconWallet, numbers: [0] },
}

/** For a name from elsewhere. */
export const findWay = (name: string) => (payWays as Partial<Record<string, Way>>)[name]

/** A way to pay, as somebody is offered it. */
export interface PayWay {
  value: WayName
  label: string
  /** A second line: 微信快捷支付, 可用余额:￥860.50 */
  hint?: string
  disabled?: boolean
}

export const NO_WAY = '此设备没有可用的支付方式，请在其他设备上付款'

/** Who can take money on this device. Until it is known, everybody. */
const providers = shallowRef<readonly PaymentProvider[]>(Object.values<Way>(payWays).flatMap(({ provider }) => provider ?? []))

/** Asks again when the user returns: they may have installed one. */
export function useProviders() {
  watch(appInFront, async (isInFront) => {
    if (isInFront) providers.value = await findProviders()
  }, { immediate: true })
  return readonly(providers)
}

export const findProviders = () => getPaymentProviders().catch((error): PaymentProvider[] => {
  console.warn('[payment] nobody says who can take money', error)
  return []
})

/** What the user has chosen of what is offered, at first the first; empty when there is nothing. */
export function useChosenWay<Name extends string>(ways: Readonly<Ref<readonly { value: Name, disabled?: boolean }[]>>) {
  const chosen = ref('')
  return computed({
    get() {
      const usable = ways.value.filter(({ disabled }) => !disabled)
      return (usable.find(({ value }) => value === chosen.value) ?? usable[0])?.value ?? ''
    },
    set(value: string) { chosen.value = value },
  })
}

/** How people can pay on this device, as the operators have switched it. Where it is `short`, an empty balance is only named. `fetchOwnRecord` brings it up to date. */
export function usePayWays({ short = false } = {}) {
  const store = useAppStore()
  const switches = useSwitches('alipay_open', 'yue_pay_status')
  const present = useProviders()

  function describeBalance() {
    const { now_money } = store.user
    const cents = toCents(now_money)
    if (short && !cents) return '可用余额:'
    return `可用余额:${now_money === undefined ? '--' : `¥${formatCents(cents)}`}`
  }

  return computed(() => (Object.entries(payWays) as [WayName, Way][])
    .filter(([, way]) => (!way.switch || switches[way.switch] === 1) && (!way.provider || present.value.includes(way.provider)))
    .map(([value, { label, hint, provider }]): PayWay => ({ value, label, hint: provider ? hint : describeBalance() })))
}

/** Nobody is refused for an old balance (or commission): it is read again first. When it can't be, the server decides. */
export async function isInBalance(price: unknown, purse: 'now_money' | 'brokerage_price' = 'now_money') {
  const isEnough = () => toCents(useAppStore().user[purse]) >= toCents(price)
  return isEnough() || fetchOwnRecord().then(isEnough, () => true)
}
