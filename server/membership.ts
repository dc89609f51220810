/*
 * Sells memberships and lets owners of an enterprise membership assign its seats. An order starts
 * unpaid and is handed to the WeChat payment with a callback, which marks it as paid and adds the
 * membership. The order's status isn't stored but worked out from the payment flag and the current
 * time whenever it is read. The seat routes all start by finding the caller's own enterprise
 * membership, so nobody can manage another's seats.
 */
import type {
  EnterpriseCandidateRecord,
  EnterpriseMembersRecord,
  MembershipCenter,
  MembershipOrderRecord,
  MembershipPlanRecord,
} from '@/api/membership'
import { createWechatPayment } from './payments'
import { createRoutes, refuse } from './routes'
import type { UserContext } from './routes'
import { getMembershipCenter, findEnterpriseMembership, addMembership } from './world/membership'
import { benefitsOf, plans, countSeats } from './world/seed/membership'
import { formatTime } from './world/time'
import { worldState } from './world/worldState'

export const routes = createRoutes()

routes.get<MembershipCenter>('membership/center', ({ world, user }) => getMembershipCenter(world, user.uid))

const editionNames = { pro: '专业版', flagship: '旗舰版' }

routes.get<(Omit<MembershipPlanRecord, 'benefits_snapshot'> & { benefits_snapshot: string })[]>(
  'membership/plans',
  ({ query }) =>
    plans
      .filter(({ subject }) => subject === query.subject_type)
      .map(plan => ({
        id: plan.id,
        subject_type: plan.subject,
        edition: plan.edition,
        name: `${editionNames[plan.edition]}${plan.months}个月`,
        duration_months: plan.months,
        price: (plan.cents / 100).toFixed(2),
        member_seat_count: countSeats(plan),
        benefits_snapshot: JSON.stringify(benefitsOf(plan)), // JSON text, which the app converts into a list
        is_recommended: plan.months === 3 ? 1 : 0,
        sort: plan.months,
      })),
)

// Orders

interface Order {
  id: number
  uid: number
  created_at: number
  isPaid: boolean
}

const orders = worldState('membership orders', (): Order[] => [])

/** Seconds until an unpaid order closes. */
const PAY_SECONDS = 1800

/**
 * Payment is checked first, so a paid order never closes. An unpaid one created at second 1000 is
 * pending up to and including second 2800, and closed from 2801.
 */
function statusOf({ isPaid, created_at }: Order, now: number) {
  if (isPaid) return 'paid'
  return created_at + PAY_SECONDS < now ? 'closed' : 'pending'
}

const orderRecord = (order: Order, now: number): MembershipOrderRecord => ({
  id: order.id,
  paid: order.isPaid ? 1 : 0,
  status: statusOf(order, now),
})

routes.post<{ order: MembershipOrderRecord; payment: { type: string; config: object } }>(
  'membership/orders',
  ({ world, user, body }) => {
    if (body.pay_type !== 'weixin') refuse('当前仅支持微信支付')
    if (!body.operation_id) refuse('缺少操作编号')
    const plan = plans.find(({ id }) => id === Number(body.plan_id)) ?? refuse('套餐不存在或已下架')
    const storedOrders = orders.of(world)
    // Ids follow from the number of orders, 5201 for the first and 5202 for the second, so orders
    // must never be removed from the list.
    const order: Order = { id: 5201 + storedOrders.length, uid: user.uid, created_at: world.now(), isPaid: false }
    storedOrders.push(order)
    const config = createWechatPayment(world, {
      uid: user.uid,
      cents: plan.cents,
      // Called upon payment, which can be long after this request, so the status is checked again
      // at that time. The refusal has to come first: a late payment must neither mark the order as
      // paid nor add a membership.
      onPaid() {
        if (statusOf(order, world.now()) === 'closed') refuse('订单已关闭，请重新下单')
        order.isPaid = true
        addMembership(world, user.uid, plan)
      },
    })
    // If the user submits again after a lost reply, `api.ts` returns this reply again. With a getter, it then contains
    // the order's current state.
    return {
      get order() {
        return orderRecord(order, world.now())
      },
      payment: { type: 'weixin', config },
    }
  },
)

// Someone else's order is reported as not existing. As the status depends on the time of the
// request, repeated requests see a pending order close without any job that closes it.
routes.get<MembershipOrderRecord>('membership/orders/:id', ({ world, user, params }) =>
  orderRecord(
    orders.of(world).find(({ id, uid }) => uid === user.uid && id === Number(params.id)) ?? refuse('订单不存在'),
    world.now(),
  ),
)

// Seats

const getOwnEnterprise = ({ world, user }: UserContext) =>
  findEnterpriseMembership(world, user.uid) ?? refuse('开通有效企业会员后才可管理和分配名额')

function listMembers(call: UserContext): EnterpriseMembersRecord {
  const enterprise = getOwnEnterprise(call)
  return {
    member_seat_count: countSeats(enterprise),
    used_seat_count: enterprise.members.length,
    members: enterprise.members.map(({ uid, bound_at }) => {
      // Everyone who holds a seat must still be in `world.people`, or the whole list fails.
      const { nickname, avatar } = call.world.people.get(uid)!
      return { member_uid: uid, nickname, avatar, bound_at: formatTime(bound_at) }
    }),
  }
}

routes.get<EnterpriseMembersRecord>('membership/enterprise/members', listMembers)

routes.post<EnterpriseMembersRecord>('membership/enterprise/members', call => {
  const { world, user, body } = call
  const enterprise = getOwnEnterprise(call)
  const uid = Number(body.member_uid)
  if (!world.people.has(uid)) refuse('该成员尚未注册')
  if (uid === user.uid) refuse('不能向企业主号分配名额')
  // Assigning a seat to someone who already has one succeeds without using another, even when all
  // seats are taken. The limit is therefore checked only for new members.
  if (!enterprise.members.some(member => member.uid === uid)) {
    if (enterprise.members.length >= countSeats(enterprise)) refuse('可分配名额已用完')
    enterprise.members.push({ uid, bound_at: world.now() })
  }
  return listMembers(call)
})

/** Only owners of an enterprise membership may search. Phone numbers are masked. */
routes.get<EnterpriseCandidateRecord>('membership/enterprise/user/search', call => {
  // Called only for its refusal, before any phone number is compared.
  getOwnEnterprise(call)
  // People without a phone number are skipped first. Otherwise a request without `phone` would
  // match someone whose number is missing too.
  const candidate =
    [...call.world.people.values()].find(({ phone }) => phone && phone === call.query.phone) ??
    refuse('未找到该手机号对应的用户')
  const { uid, nickname, avatar, phone } = candidate
  // An 11-digit number keeps its first three and last four digits, with four asterisks for the
  // rest.
  return { uid, nickname: nickname || '未命名用户', avatar, phone_masked: `${phone.slice(0, 3)}****${phone.slice(-4)}` }
})
