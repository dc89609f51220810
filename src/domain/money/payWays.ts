import { computed } from 'vue'
import { useAppStore } from '@/session/store'
import { useSwitches } from '@/session/switches'
import { fetchOwnRecord } from '../people/ownRecord'
import { formatCents, toCents } from './amount'

/** A way to pay: `wechat`, `alipay` and `balance` have their own marks. */
export interface PayWay {
  value: string
  label: string
  /** A second line: 微信快捷支付, 可用余额:￥860.50 */
  hint?: string
  disabled?: boolean
}

/** How people can pay, as the operators have switched it. Where it is `short`, an empty balance is only named. `fetchOwnRecord` brings it up to date. */
export function usePayWays({ short = false } = {}) {
  const store = useAppStore()
  const switches = useSwitches('alipay_open', 'yue_pay_status')
  return computed<PayWay[]>(() => {
    const { now_money } = store.user
    const balance = toCents(now_money)
    const nothing = short ? '' : now_money === undefined ? '--' : '¥0.00'
    return [
      { value: 'wechat', label: '微信支付', hint: '微信快捷支付' },
      ...switches.alipay_open === 1 ? [{ value: 'alipay', label: '支付宝支付' }] : [],
      ...switches.yue_pay_status === 1 ? [{ value: 'balance', label: '余额支付', hint: `可用余额:${balance ? `¥${formatCents(balance)}` : nothing}` }] : [],
    ]
  })
}

/** Nobody is refused for an old balance (or commission): it is read again first. When it can't be, the server decides. */
export async function isInBalance(price: unknown, purse: 'now_money' | 'brokerage_price' = 'now_money') {
  const isEnough = () => toCents(useAppStore().user[purse]) >= toCents(price)
  return isEnough() || fetchOwnRecord().then(isEnough, () => true)
}
