import { computed } from 'vue'
import { useAppStore } from '@/session/store'
import { useSwitches } from '@/session/switches'
import { formatCents, toCents } from './amount'
import type { PayWay } from './payWay'

/** How people can pay, as the operators have switched it. `fetchOwnRecord` brings the balance up to date. */
export function usePayWays() {
  const store = useAppStore()
  const switches = useSwitches('alipay_open', 'yue_pay_status')
  return computed<PayWay[]>(() => {
    const balance = toCents(store.user.now_money)
    return [
      { value: 'wechat', label: '微信支付', hint: '微信快捷支付' },
      ...switches.alipay_open === 1 ? [{ value: 'alipay', label: '支付宝支付' }] : [],
      ...switches.yue_pay_status === 1 ? [{ value: 'balance', label: '余额支付', hint: `可用余额:${balance ? `¥${formatCents(balance)}` : ''}` }] : [],
    ]
  })
}
