/** A way to pay: `wechat`, `alipay` and `balance` have their own marks. */
export interface PayWay {
  value: string
  label: string
  /** A second line: 微信快捷支付, 可用余额:￥860.50 */
  hint?: string
  disabled?: boolean
}
