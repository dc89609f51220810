import { Capacitor } from '@capacitor/core'
import { CapacitorWechat } from '@capgo/capacitor-wechat'
import type { PaymentPlugin, PaymentProvider } from '../payment'
import { getPlugin } from '../plugins'
import { hasWechat, introduceApp } from './wechat'

/** The operator's own plug-in: Alipay gives its library only to those who have a contract. */
interface AlipayPlugin {
  /** Alipay's answer; 9000 is paid, 6001 a change of mind. */
  pay: (order: { orderInfo: string }) => Promise<{ resultStatus: string, memo?: string }>
}

const getAlipay = () => getPlugin<AlipayPlugin>('orvappAlipay')

export const payment: PaymentPlugin = {
  async getProviders() {
    const takesWechat = hasWechat(Capacitor.getPlatform()) && await introduceApp().then(() => CapacitorWechat.isInstalled()).then(({ installed }) => installed, () => false)
    const providers: PaymentProvider[] = [...takesWechat ? ['wxpay' as const] : [], ...getAlipay() ? ['alipay' as const] : []]
    return { providers }
  },

  async pay({ provider, orderInfo }) {
    if (provider === 'alipay') {
      const alipay = getAlipay()
      if (!alipay) throw new Error('当前环境不支持支付宝支付')
      const { resultStatus, memo } = await alipay.pay({ orderInfo: String(orderInfo) })
      if (resultStatus !== '9000') throw new Error(`Payment支付宝:${resultStatus} ${memo ?? ''}`)
      return
    }
    const order = Object(orderInfo) as Record<string, unknown>
    const text = (...names: string[]) => String(names.map(name => order[name]).find(value => value != null) ?? '')
    await introduceApp()
    await CapacitorWechat.sendPaymentRequest({
      partnerId: text('partnerid', 'partnerId'),
      prepayId: text('prepayid', 'prepayId'),
      nonceStr: text('noncestr', 'nonceStr'),
      timeStamp: text('timestamp', 'timeStamp'),
      package: text('package'),
      sign: text('sign', 'paySign'),
    })
  },
}
