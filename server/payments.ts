import { randomUUID } from 'node:crypto'
import type { PaymentStart } from '@/api/orders'
import { createRoutes, refuse, Refusal } from './routes'
import type { World } from './world'
import { payFromBalance } from './world/orders'
import type { PayWay } from './world/orders'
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
export function createWechatPayment(world: World, payment: Payment) {
  const prepayid = createPayment(world, payment)
  return {
    appid: 'orvane-local',
    partnerid: 'orvane-local',
    prepayid,
    package: 'Sign=WXPay',
    noncestr: prepayid.slice(0, 8),
    timestamp: String(world.now()),
    signType: 'MD5',
    sign: 'not signed here',
  }
}

interface Debt extends Payment {
  isPaid?: boolean
  /** For the balance's history. */
  title?: string
}

/** What each provider is handed. */
const bills: Record<Exclude<PayWay, 'balance'>, (world: World, payment: Payment) => unknown> = { wechat: createWechatPayment, alipay: createPayment }

/** The balance pays at once. Who asks again, because the answer was lost, hears that it is paid. */
export function startPayment(world: World, order_id: number, pay_type: PayWay, { isPaid, title, ...payment }: Debt): PaymentStart {
  if (!isPaid && pay_type !== 'balance') {
    return { order_id, pay_type, paid: 0, pay_config: bills[pay_type](world, payment) }
  }
  if (!isPaid) payFromBalance(world, payment.uid, payment.cents, payment.onPaid, title)
  return { order_id, pay_type, paid: 1 }
}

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
