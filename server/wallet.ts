import type { PaymentStart } from '@/api/orders'
import type { BillRecord, ExtractRecord, RechargeOffer } from '@/api/wallet'
import { startPayment } from './payments'
import { isInDateRange } from './promotion'
import { createRoutes, paged, refuse, reply, toTrimmedText } from './routes'
import { formatYuan, formatYuanWithCents } from './world/goods'
import { isPaymentMethod } from './world/orders'
import { DEMO_UID } from './world/seed/people'
import { formatTime } from './world/time'
import { addLedgerEntry, ledgerOf, TOP_UP_TITLE } from './world/wallet'
import type { LedgerEntry } from './world/wallet'
import { worldState } from './world/worldState'

export const routes = createRoutes()

/** Price and bonus of the offered top-ups, in yuan. */
const amounts = [
  [100, 0],
  [500, 5],
  [1000, 15],
  [5000, 100],
  [10_000, 260],
] as const

const MAX_TOP_UP_CENTS = 20_000_000

/** Top-ups by id. */
const recharges = worldState('balance recharges', () => new Map<number, { uid: number; paid: boolean }>())

routes.get<RechargeOffer>('user/recharge/index', ({ world }) => ({
  recharge_quota: amounts.map(([price, give], index) => ({
    id: index + 1,
    data: { price: String(price), give: String(give) },
  })),
  recharge_attention: [
    '充值的金额存入商城余额，可用于购买商城商品。',
    `单次充值不少于${Number(world.config.store_user_min_recharge)}元，赠送金额与充值金额一同到账。`,
    '余额不可提现，退款原路退回余额。',
  ],
}))

routes.post<PaymentStart>('user/recharge', ({ world, user, body }) => {
  // An amount that the user typed has no bonus.
  const [price, give] = amounts[Number(body.rechar_id) - 1] ?? [Number(body.price), 0]
  const cents = Math.round(price * 100)
  const minCents = Number(world.config.store_user_min_recharge) * 100
  if (!(cents > 0)) refuse('请输入充值金额')
  if (cents < minCents) refuse(`单次充值不少于${formatYuan(minCents)}元`)
  if (cents > MAX_TOP_UP_CENTS) refuse(`单次充值不能超过${formatYuan(MAX_TOP_UP_CENTS)}元`)
  const paymentMethod = isPaymentMethod(body.type) && body.type !== 'balance' ? body.type : refuse('请选择支付方式')
  const storedRecharges = recharges.of(world)
  const order_id = storedRecharges.size + 1
  const order = { uid: user.uid, paid: false }
  storedRecharges.set(order_id, order)
  return startPayment(world, order_id, paymentMethod, {
    uid: user.uid,
    cents,
    onPaid() {
      order.paid = true
      addLedgerEntry(world, user.uid, 'money', cents, TOP_UP_TITLE)
      addLedgerEntry(world, user.uid, 'money', give * 100, '充值赠送')
    },
  })
})

routes.get<{ paid: 0 | 1 }>('user/recharge/result/:id', ({ world, user, params }) => {
  const order = recharges.of(world).get(Number(params.id))
  if (order?.uid !== user.uid) refuse('充值订单不存在')
  return { paid: order.paid ? 1 : 0 }
})

routes.post('user/brokerage/transfer', ({ world, user, body }) => {
  const cents = Math.round(Number(body.brokerage) * 100)
  if (!(cents > 0)) refuse('请输入转入金额')
  addLedgerEntry(world, user.uid, 'commission', -cents, '佣金转入余额') // refuses if the commission is too low
  addLedgerEntry(world, user.uid, 'money', cents, '佣金转入')
  return reply('转入成功')
})

/** Filters by `type`. 1: expenses, 2: top-ups without their bonus. Other types show all entries. */
const billKinds: Record<string, (entry: LedgerEntry) => boolean> = {
  1: ({ amount }) => amount < 0,
  2: ({ title }) => title === TOP_UP_TITLE,
}

routes.get<{ list: BillRecord[] }>('user/bill', ({ world, user, query }) => ({
  list: paged(ledgerOf(world, user.uid, 'money').filter(billKinds[query.type ?? 0] ?? (() => true)), query).list.map(
    ({ id, title, amount, created_at }) => ({
      id,
      title,
      create_time: formatTime(created_at),
      pm: amount > 0 ? 1 : 0,
      number: formatYuanWithCents(Math.abs(amount)),
    }),
  ),
}))

// Withdrawals

const MIN_PAYOUT_CENTS = 10_000
const banks = ['滨江商业银行', '江南农村商业银行', '远洋银行', '华东开发银行'].map((name, index) => ({
  id: index + 1,
  name,
}))

/** Stores only the kind of account, no account data. */
interface Payout {
  extract_id: number
  uid: number
  /** See `requiredAccountFields`. */
  extract_type: number
  /** 0: under review, 1: paid, -1: failed. */
  status: -1 | 0 | 1
  cents: number
  fail_msg: string
  created_at: number
}

const payouts = worldState('payouts', (world): Payout[] => [
  {
    extract_id: 3,
    uid: DEMO_UID,
    extract_type: 0,
    status: 1,
    cents: 20_000,
    fail_msg: '',
    created_at: world.startedAt - 28 * 86400,
  },
  {
    extract_id: 2,
    uid: DEMO_UID,
    extract_type: 2,
    status: -1,
    cents: 5000,
    fail_msg: '收款账号与实名不一致',
    created_at: world.startedAt - 44 * 86400,
  },
  {
    extract_id: 1,
    uid: DEMO_UID,
    extract_type: 1,
    status: 1,
    cents: 12_000,
    fail_msg: '',
    created_at: world.startedAt - 60 * 86400,
  },
])

routes.get<{ min_price: string; banks: typeof banks }>('user/extract/info', () => ({
  min_price: formatYuan(MIN_PAYOUT_CENTS),
  banks,
}))

/** By `extract_type`. 0: bank account, 1: WeChat, 2: Alipay, 3: balance in the app. */
const requiredAccountFields: Record<number, readonly [field: string, missing: string][]> = {
  0: [
    ['real_name', '请输入持卡人姓名'],
    ['bank_code', '请填写卡号'],
    ['bank_name', '请选择银行'],
    ['bank_address', '请输入支行信息'],
  ],
  1: [
    ['wechat', '请填写您的微信账号'],
    ['extract_pic', '请上传收款码'],
  ],
  2: [
    ['alipay_code', '请填写您的支付宝账号'],
    ['extract_pic', '请上传收款码'],
  ],
  3: [],
}

routes.post('user/extract', ({ world, user, body }) => {
  const extract_type = Number(body.extract_type)
  for (const [field, error] of requiredAccountFields[extract_type] ?? refuse('请选择提现方式'))
    if (!toTrimmedText(body[field])) refuse(error)
  const cents = Math.round(Number(body.extract_price) * 100)
  if (!(cents >= MIN_PAYOUT_CENTS)) refuse(`最低提现金额${formatYuan(MIN_PAYOUT_CENTS)}`)
  addLedgerEntry(world, user.uid, 'commission', -cents, '佣金提现') // refuses if the commission is too low
  const storedPayouts = payouts.of(world)
  storedPayouts.unshift({
    extract_id: storedPayouts.length + 1,
    uid: user.uid,
    extract_type,
    status: 0,
    cents,
    fail_msg: '',
    created_at: world.now(),
  })
  return reply('提现申请已提交')
})

routes.get<{ list: ExtractRecord[] }>('user/extract/lst', ({ world, user, query }) => ({
  list: paged(
    payouts.of(world).filter(({ uid, created_at }) => uid === user.uid && isInDateRange(query, created_at)),
    query,
  ).list.map(({ extract_id, extract_type, status, cents, fail_msg, created_at }) => ({
    extract_id,
    extract_type,
    status,
    extract_price: formatYuanWithCents(cents),
    fail_msg,
    create_time: formatTime(created_at),
  })),
}))
