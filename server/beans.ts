/*
 * Serves a user's bean balance, its log, and top-ups, all from the shared `world`. A top-up takes
 * two steps: the POST handler stores an unpaid order and hands over a payment, whose `onPaid`
 * later adds the beans and then sets `paid_at`. The status of an order isn't stored, but derived
 * from `paid_at` on each read.
 */
import type {
  BeansLogRecord,
  BeansRecord,
  RechargeOfferRecord,
  RechargeOrderRecord,
  RechargePaymentRecord,
} from '@/api/beans'
import { createPayment, createWechatPayment } from './payments'
import { getPredictionPower } from './predictions'
import { createRoutes, paged, refuse } from './routes'
import { beanLogOf, beansFor, changeBeans, recharges } from './world/beans'
import type { Recharge } from './world/beans'
import { questionsOf } from './world/predictions'
import { createRechargeNumber } from './world/seed/beans'
import { formatTime } from './world/time'

export const routes = createRoutes()

routes.get<BeansRecord>('viz/user/compute-beans', ({ world, user }) => {
  questionsOf(world) // settles ended predictions, which changes the balance
  return { beans: user.beans, prediction_power: getPredictionPower(world, user), can_quote: true }
})

// `side` and `result` are taken out of the entry and returned under other names. The defaults turn
// missing values into empty strings, so the app gets a string in each of these fields.
routes.get<{ list: BeansLogRecord[] }>('viz/user/compute-beans/logs', ({ world, user, query }) => {
  questionsOf(world) // settles ended predictions, which changes the balance
  return {
    list: paged(beanLogOf(world, user), query).list.map(
      ({ tag = '', side = '', result = '', created_at, ...change }) => ({
        ...change,
        tag,
        predict_text: side,
        result_text: result,
        created_at: formatTime(created_at),
      }),
    ),
  }
})

// Top-ups

const MAX_CENTS = 5_000_000
const channels = ['alipay', 'wechat'] as const

routes.get<RechargeOfferRecord>('viz/user/compute-beans/config', () => ({
  per_yuan: 100,
  amounts: [1, 5, 10, 20, 30, 50],
  alipay_enabled: true,
  wechat_enabled: true,
}))

routes.post<RechargePaymentRecord>('viz/user/compute-beans/recharge-orders', ({ world, user, body }) => {
  // Rounding removes floating-point errors: 19.99 * 100 is 1998.9999999999998, and becomes 1999
  // cents. An amount below half a cent becomes 0 and is refused.
  const cents = Math.round(Number(body.amount_yuan) * 100)
  // Negated, so that it also refuses NaN, which a missing or non-numeric amount results in. `cents
  // <= 0` would let it pass.
  if (!(cents > 0)) refuse('请输入充值金额')
  if (cents > MAX_CENTS) refuse('单笔充值不能超过50000元')
  const channel = channels.find(option => option === body.pay_channel) ?? refuse('请选择支付方式')

  const now = world.now()
  // The list holds the orders of all users, so handlers that read it filter by `uid`.
  const storedOrders = recharges.of(world)
  const order: Recharge = {
    order_no: createRechargeNumber(now, storedOrders.length + 1),
    uid: user.uid,
    cents,
    channel,
    created_at: now,
  }
  // Puts the newest order first. The list of orders below isn't sorted again.
  storedOrders.unshift(order)
  const payment = {
    uid: user.uid,
    cents,
    onPaid() {
      // Must run before `paid_at` is set. The user's log is created on first use, from all paid top-ups, and would list
      // this one twice.
      changeBeans(world, user, beansFor(order), { title: '算力豆充值' })
      // `order` is the same object as in `storedOrders`, so later reads show it as paid.
      order.paid_at = world.now()
    },
  }
  return channel === 'wechat'
    ? { type: 'weixinApp', order_no: order.order_no, config: createWechatPayment(world, payment) }
    : { type: 'alipayApp', order_no: order.order_no, orderInfo: createPayment(world, payment) }
})

/**
 * Converts a stored order for the app: 500 cents become 5 yuan. Until `paid_at` is set, the order
 * is pending, and its payment time and trade number are empty.
 */
const rechargeRecord = (order: Recharge): RechargeOrderRecord => ({
  order_no: order.order_no,
  amount_yuan: order.cents / 100,
  beans_amount: beansFor(order),
  pay_channel: order.channel,
  status: order.paid_at ? 'success' : 'pending',
  created_at: formatTime(order.created_at),
  pay_time: order.paid_at ? formatTime(order.paid_at) : '',
  trade_no: order.paid_at ? `${order.order_no.slice(3)}22001` : '', // an invented number of the payment provider
})

// Takes the page before converting, so that only the returned orders are formatted.
routes.get<{ list: RechargeOrderRecord[] }>('viz/user/compute-beans/recharge-orders', ({ world, user, query }) => ({
  list: paged(
    recharges.of(world).filter(({ uid }) => uid === user.uid),
    query,
  ).list.map(rechargeRecord),
}))

// Another user's order gets the same refusal as a number that doesn't exist.
routes.get<RechargeOrderRecord>(
  'viz/user/compute-beans/recharge-orders/by-order-no/:number',
  ({ world, user, params }) =>
    // The number may come from a page's address, where the app also accepts it in lower case.
    rechargeRecord(
      recharges.of(world).find(({ uid, order_no }) => uid === user.uid && order_no === params.number!.toUpperCase()) ??
        refuse('订单不存在'),
    ),
)
