import type { MembershipOrderRequest } from '@/api/membership'
import { firstNonEmptyText, firstPresent, isRecord, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { isPaymentCancelled } from '@/platform/payment'
import { createUuid } from '@/platform/uuid'
import { getErrorMessage } from '@/session/errors'
import { isRefusal } from '@/session/operation'
import { personal } from '@/session/personalStore'

/** What is remembered of a purchase until its end is known, so that the next try goes on with it. */
interface Operation {
  account_id: string
  plan_id: number
  pay_type: string
  operation_id: string
  /** Empty until the server has answered with the order. */
  order_id: string
  /** What the person had when they decided to buy. */
  before: string
}

/** The server's answers are read here; they may have any shape. */
interface Services {
  /** Who pays. */
  accountId: string
  /** What they have now, as the page shows it. */
  before: string
  createOrder: (order: MembershipOrderRequest) => Promise<unknown>
  getOrder: (orderId: string, timeout: number) => Promise<unknown>
  /** Gets what the server sent for WeChat, as it came. */
  pay: (orderInfo: Fields) => Promise<unknown>
}

/** `unknown`: nobody could say whether it is paid. `pending`: the server hasn't heard of the money yet. */
export interface Purchase {
  state: 'paid' | 'closed' | 'unknown' | 'cancelled' | 'failed' | 'pending'
  message?: string
}

const PAY_TYPE = 'weixin'
const wechatNames = ['weixin', 'wechat', 'routine', 'weixinapp', 'wxpay']

/** In ms, before each time the server is asked. */
const LOOKS = [0, 600, 1200, 2000]
const LOOK_TIMEOUT = 5000

export const wait = (ms: number) => new Promise((resolve) => { setTimeout(resolve, ms) })

const payloadOf = (reply: unknown) => isRecord(reply) && 'data' in reply ? reply.data : reply

function readOrder(reply: unknown) {
  const payload = payloadOf(reply)
  const order = isRecord(payload) && isRecord(payload.order) ? payload.order : payload
  const id = Number(firstPresent(...valuesOf(order, 'id', 'order_id')))
  if (!isRecord(order) || !Number.isSafeInteger(id) || id < 1) throw new Error('会员订单数据异常，请稍后重试')
  const status = firstNonEmptyText(order.status).toLowerCase()
  const isPaid = [true, 1, '1'].includes(order.paid as number) || ['paid', 'success', 'completed'].includes(status)
  const isClosed = ['closed', 'cancelled', 'canceled', 'refunded', 'failed'].includes(status)
  return { id: String(id), state: isPaid ? 'paid' : isClosed ? 'closed' : 'pending' } as const
}

/** What WeChat gets, wherever the server has put it. */
export function readConfig(reply: unknown) {
  const payload = payloadOf(reply)
  const result = isRecord(payload) && isRecord(payload.result) ? payload.result : {}
  const payment = [...valuesOf(payload, 'payment', 'pay', 'pay_info'), result.payment].find(isRecord) ?? result
  if (!wechatNames.includes(firstNonEmptyText(payment.type, PAY_TYPE).toLowerCase())) throw new Error('当前订单不是微信支付订单')

  const config = [
    ...valuesOf(payment, 'config', 'pay_config', 'pay_params', 'js_config'),
    ...valuesOf(payload, 'config', 'pay_params'),
    ...valuesOf(result, 'config', 'pay_params'),
  ].find(isRecord) ?? payment
  const needed = [['timeStamp', 'timestamp', 'time_stamp'], ['nonceStr', 'noncestr', 'nonce_str'], ['package', 'prepayId', 'prepayid', 'prepay_id'], ['paySign', 'pay_sign', 'sign']]
  if (!needed.every(names => firstNonEmptyText(...names.map(name => config[name])))) throw new Error('微信支付参数不完整，请稍后重试')
  return config
}

/**
 * Buys a plan, and charges for it once: as long as nobody knows how a purchase has ended, the next try is the same one.
 * Fails when it didn't come to a payment. After that the server is asked, whatever the provider says.
 */
export async function buyMembership(planId: string, { accountId, before, createOrder, getOrder, pay }: Services): Promise<Purchase> {
  if (!Number(planId)) throw new Error('暂无可用套餐')
  if (!accountId) throw new Error('登录状态已失效，请重新登录')

  const kept = personal(`membership:purchase-operation:${encodeURIComponent(accountId)}:${planId}:${PAY_TYPE}`)
  const ask = async (orderId: string) => readOrder(await getOrder(orderId, LOOK_TIMEOUT))
  const former = kept.getRecord<Operation>()
  const end = former?.order_id ? await ask(former.order_id).then(({ state }) => state === 'pending' ? undefined : state, () => undefined) : undefined
  if (end) kept.remove()
  // Whoever sees what they got for it wants more when they buy again.
  if (end === 'paid' && former?.before === before) return { state: 'paid' }

  const operation: Operation = former && !end
    ? former
    : { account_id: accountId, plan_id: Number(planId), pay_type: PAY_TYPE, operation_id: createUuid(), order_id: '', before }
  kept.set(operation)
  const { plan_id, pay_type, operation_id, order_id } = operation
  const reply = await createOrder({ plan_id, pay_type, operation_id, return_url: '' }).catch((error: unknown) => {
    if (!order_id && isRefusal(error)) kept.remove() // there is no order, and the next try may be another one
    throw error
  })
  const order = readOrder(reply)
  if (order_id && order_id !== order.id) throw new Error('同一支付操作返回了不同订单，请联系客服')
  kept.set({ ...operation, order_id: order.id })

  let failure: unknown
  if (order.state === 'pending') await pay(readConfig(reply)).catch((error: unknown) => { failure = error ?? {} })

  const { seen, problem } = await watchOrder(order.id, ask)
  if (seen && seen !== 'pending') {
    kept.remove()
    return { state: seen }
  }
  // A bare text is a line that broke, and says nothing of the payment.
  if (!seen) return { state: 'unknown', message: getErrorMessage(typeof problem === 'string' ? '' : problem, '支付结果确认中，请稍后重试') }
  if (!failure) return { state: 'pending' }
  return isPaymentCancelled(failure) ? { state: 'cancelled' } : { state: 'failed', message: getErrorMessage(failure, '支付失败，请稍后重试') }
}

/** Asks until the order has ended; answers the last state that was seen, or why there was none. */
async function watchOrder(orderId: string, ask: (orderId: string) => Promise<ReturnType<typeof readOrder>>) {
  let seen: Purchase['state'] & ('paid' | 'closed' | 'pending') | undefined
  let problem: unknown
  for (const pause of LOOKS) {
    if (pause) await wait(pause)
    try {
      const { id, state } = await ask(orderId)
      if (id !== orderId) throw new Error('会员订单标识不一致，请稍后重试')
      seen = state
      if (state !== 'pending') break
    } catch (error) {
      problem = error
    }
  }
  return { seen, problem }
}
