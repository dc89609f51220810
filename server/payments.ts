import { randomUUID } from 'node:crypto'
import type { PaymentStart } from '@/api/orders'
import { createRoutes, refuse, Refusal } from './routes'
import type { World } from './world'
import { payFromWallet } from './world/orders'
import type { PaymentMethod } from './world/orders'
import { worldState } from './world/worldState'

export const routes = createRoutes()

interface Payment {
  uid: number
  cents: number
  /** Runs once after the payment. Refuses if the order was paid in another way or closed meanwhile. */
  onPaid: () => void
  state?: 'paid' | 'refunded'
}

const payments = worldState('payments', () => new Map<string, Payment>())

/** Returns the `orderInfo` that the app passes to the provider. */
export function createPayment(world: World, payment: Payment) {
  const orderInfo = randomUUID()
  payments.of(world).set(orderInfo, payment)
  return orderInfo
}

/** Like `createPayment`, for WeChat: its payment parameters are an object. */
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

interface PaymentRequest extends Payment {
  /** The order is paid already. */
  isPaid?: boolean
  /** Title in the balance history. */
  title?: string
}

/** Creates the data for each provider. */
const providerPayments: Record<Exclude<PaymentMethod, 'balance'>, (world: World, payment: Payment) => unknown> = {
  wechat: createWechatPayment,
  alipay: createPayment,
}

/**
 * Pays from the user's balance immediately, or returns the data for the provider. Idempotent: repeated requests find
 * the order paid.
 */
export function startPayment(
  world: World,
  order_id: number,
  pay_type: PaymentMethod,
  { isPaid, title, ...payment }: PaymentRequest,
): PaymentStart {
  if (!isPaid && pay_type !== 'balance') {
    return { order_id, pay_type, paid: 0, pay_config: providerPayments[pay_type](world, payment) }
  }
  if (!isPaid) payFromWallet(world, payment.uid, payment.cents, payment.onPaid, title)
  return { order_id, pay_type, paid: 1 }
}

/** Simulates the provider's notification about a payment. */
routes.public.post('dev/pay', ({ world, body }) => {
  const { orderInfo } = body
  const payment = payments.of(world).get(String(orderInfo?.prepayid ?? orderInfo)) ?? refuse('没有这笔待付款的订单')
  if (payment.state) return
  try {
    payment.onPaid()
    payment.state = 'paid'
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
    payment.state = 'refunded' // the order was paid or closed meanwhile
  }
})

/** Total payments of a user by external providers, in cents. */
export const getTotalPaid = (world: World, uid: number) =>
  [...payments.of(world).values()].reduce(
    (sum, payment) => sum + (payment.uid === uid && payment.state === 'paid' ? payment.cents : 0),
    0,
  )
