import { createMembershipOrderApi, getMembershipCenterApi, getMembershipOrderDetailApi } from '@/api/membership'
import { firstNonEmptyText, firstPresent, isRecord, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { isMembershipCenterActive } from '@/domain/membership/center'
import { createPayment } from '@/domain/money/pay'
import { getPaymentProviders } from '@/platform/payment'
import { createUuid } from '@/platform/uuid'

const wechatNames = ['weixin', 'wechat', 'routine', 'weixinapp', 'wxpay']

const payloadOf = (reply: unknown) => isRecord(reply) && 'data' in reply ? reply.data : reply

function readState({ paid, status }: Fields) {
  const word = firstNonEmptyText(status).toLowerCase()
  if ([true, 1, '1'].includes(paid as number) || ['paid', 'success', 'completed'].includes(word)) return 'paid'
  return ['closed', 'cancelled', 'canceled', 'refunded', 'failed'].includes(word) ? 'closed' : 'pending'
}

/** The order in an answer, which may have any shape. */
function readOrder(reply: unknown) {
  const payload = payloadOf(reply)
  const order = isRecord(payload) && isRecord(payload.order) ? payload.order : payload
  const id = Number(firstPresent(...valuesOf(order, 'id', 'order_id')))
  if (!isRecord(order) || !Number.isSafeInteger(id) || id < 1) throw new Error('会员订单数据异常，请稍后重试')
  return { id, state: readState(order) }
}

/** What WeChat gets, wherever the server has put it. */
export function readConfig(reply: unknown) {
  const payload = payloadOf(reply)
  const result = isRecord(payload) && isRecord(payload.result) ? payload.result : {}
  const payment = [...valuesOf(payload, 'payment', 'pay', 'pay_info'), result.payment].find(isRecord) ?? result
  if (!wechatNames.includes(firstNonEmptyText(payment.type, 'weixin').toLowerCase())) throw new Error('当前订单不是微信支付订单')

  const config = [
    ...valuesOf(payment, 'config', 'pay_config', 'pay_params', 'js_config'),
    ...valuesOf(payload, 'config', 'pay_params'),
    ...valuesOf(result, 'config', 'pay_params'),
  ].find(isRecord) ?? payment
  const needed = [['timeStamp', 'timestamp', 'time_stamp'], ['nonceStr', 'noncestr', 'nonce_str'], ['package', 'prepayId', 'prepayid', 'prepay_id'], ['paySign', 'pay_sign', 'sign']]
  if (!needed.every(names => firstNonEmptyText(...names.map(name => config[name])))) throw new Error('微信支付参数不完整，请稍后重试')
  return config
}

const closed = { status: 400, message: '订单已关闭，请重新下单' }

/** Buys a plan. Only its own order says that it is paid: a membership can have changed for another reason. */
export const membershipPayment = createPayment('membership', {
  async start(planId: string) {
    if (!(await getPaymentProviders()).includes('wxpay')) throw new Error('当前环境不支持微信支付')
    const reply = await createMembershipOrderApi({ plan_id: Number(planId), pay_type: 'weixin', operation_id: createUuid(), return_url: '' })
    const { id, state } = readOrder(reply)
    if (state === 'closed') throw closed
    return { data: state === 'paid' ? { order_id: id, paid: 1 } : { order_id: id, paid: 0, pay_config: readConfig(reply) } }
  },
  async isPaid(_, order) {
    const { state } = readOrder(await getMembershipOrderDetailApi(order!))
    if (state === 'closed') throw closed
    if (state !== 'paid') return false
    if (!await getMembershipCenterApi().then(isMembershipCenterActive, () => false)) throw new Error('支付已完成，会员状态同步中')
    return true
  },
  wish: () => '开通会员',
  notBegun: '会员下单失败，请稍后重试',
  late: '支付结果确认中，请稍后再试',
})
