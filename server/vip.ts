import type { PaymentStart } from '@/api/orders'
import type { VipOffer } from '@/api/vip'
import { startPayment } from './payments'
import { createRoutes, refuse } from './routes'
import type { World } from './world'
import { readPaymentMethod } from './world/orders'
import { extendMembership } from './world/rewards'
import { worldState } from './world/worldState'

export const routes = createRoutes()

/** Current and original price in yuan. */
const plans = [
  { name: '月卡', days: 30, price: 29, originalPrice: 39 },
  { name: '季卡', days: 91, price: 79, originalPrice: 99 },
  { name: '年卡', days: 365, price: 199, originalPrice: 299 },
]

const rights = [
  ['会员专享价', 'price', '/pages/columnGoods/HotNewGoods/index'],
  ['专属优惠券', 'coupon', '/pages/users/user_get_coupon/index'],
  ['每月免邮', 'postage', '/pages/users/user_get_coupon/index'],
  ['成长值翻倍', 'growth', '/pages/users/user_grade/index'],
  ['专属客服', 'service', '/pages/chat/customer_list/chat?mer_id=0'],
  ['延长质保', 'warranty', '/pages/annex/vip_clause/index'],
] as const

interface VipOrder {
  uid: number
  plan: (typeof plans)[number]
  paid: boolean
}

const orders = worldState('vip orders', () => new Map<number, VipOrder>())

function findOrder(world: World, uid: number, id: unknown) {
  const order = orders.of(world).get(Number(id))
  return order?.uid === uid ? order : refuse('订单不存在')
}

routes.public.get<VipOffer>('svip/info', () => ({
  memberRights: rights.map(([name, picture, link], index) => ({
    id: index + 1,
    pic: `/art/right-${picture}.svg`,
    name,
    link,
  })),
  memberType: plans.map(({ name, price, originalPrice }, index) => ({
    group_data_id: index + 1,
    value: { svip_name: name, price, cost_price: originalPrice },
  })),
  svip_type: 0, // no free trial
}))

routes.post<{ order_id: number }>('svip/order/create', ({ world, user, body }) => {
  const plan = plans[Number(body.group_data_id) - 1] ?? refuse('会员套餐已下架')
  if (Number(body.price) !== plan.price) refuse('套餐价格有变化，请重新选择')
  const storedOrders = orders.of(world)
  const order_id = storedOrders.size + 1
  storedOrders.set(order_id, { uid: user.uid, plan: { ...plan }, paid: false })
  return { order_id }
})

routes.post<PaymentStart>('svip/order/pay/:id', ({ world, user, params, body }) => {
  const order = findOrder(world, user.uid, params.id)
  const { price, days, name } = order.plan
  const paymentMethod = readPaymentMethod(body.pay_type)
  return startPayment(world, Number(params.id), paymentMethod, {
    uid: user.uid,
    cents: price * 100,
    title: `开通会员 ${name}`,
    isPaid: order.paid,
    onPaid() {
      if (order.paid) refuse('订单已支付')
      order.paid = true
      extendMembership(world, user, days)
    },
  })
})

routes.get<{ paid: 0 | 1 }>('svip/order/detail/:id', ({ world, user, params }) => ({
  paid: findOrder(world, user.uid, params.id).paid ? 1 : 0,
}))
