import { randomUUID } from 'node:crypto'
import { createRoutes, refuse, Refusal } from './routes'
import type { World } from './world'
import { state } from './world/state'

export const routes = createRoutes()

interface Payment {
  uid: number
  cents: number
  /** What the money buys; runs once. Refuses when it isn't wanted any more. */
  onPaid: () => void
  state?: 'taken' | 'returned'
}

const payments = state('payments', () => new Map<string, Payment>())

/** Answers the `orderInfo` that the app hands to the provider. */
export function createPayment(world: World, payment: Payment) {
  const orderInfo = randomUUID()
  payments.of(world).set(orderInfo, payment)
  return orderInfo
}

/** The same for WeChat, which gets a signed record. */
export const wechatConfig = (orderInfo: string, now: number) => ({
  appid: 'orvane-local',
  partnerid: 'orvane-local',
  prepayid: orderInfo,
  package: 'Sign=WXPay',
  noncestr: orderInfo.slice(0, 8),
  timestamp: String(now),
  signType: 'MD5',
  sign: 'not signed here',
})

/** Stands in for the provider, which would tell the company's server that the money is there. */
routes.open.post('dev/pay', ({ world, body }) => {
  const { orderInfo } = body
  const payment = payments.of(world).get(String(orderInfo?.prepayid ?? orderInfo)) ?? refuse('没有这笔待付款的订单')
  if (payment.state) return
  try {
    payment.onPaid()
    payment.state = 'taken'
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
    payment.state = 'returned' // paid or closed meanwhile
  }
})

/** What somebody has paid outside the app, in cents. */
export const takenFrom = (world: World, uid: number) =>
  [...payments.of(world).values()].reduce((sum, payment) => sum + (payment.uid === uid && payment.state === 'taken' ? payment.cents : 0), 0)
