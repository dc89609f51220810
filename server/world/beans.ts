import type { Person, World } from '.'
import { refuse } from '../routes'
import { seedLog, seedRecharges } from './seed/beans'
import { worldState, worldStateById } from './worldState'

export interface BeanChange {
  id: number
  delta: number
  title: string
  /** Such as 发起预测 or 参与预测. */
  tag?: string
  /** The user's vote, such as 能 or 看跌. */
  side?: string
  /** Such as 胜利, 落败 or 待开奖. */
  result?: string
  created_at: number
}

export interface Recharge {
  order_no: string
  uid: number
  cents: number
  channel: 'alipay' | 'wechat'
  created_at: number
  /** Missing until the payment has arrived. */
  paid_at?: number
}

/** Newest first. */
export const recharges = worldState('recharges', world => seedRecharges(world.startedAt))

/** A recharge gives one bean for each cent. */
export const beansFor = ({ cents }: Recharge) => cents

const logsByUser = worldStateById('bean logs', (uid, world): BeanChange[] => seedLog(world, world.people.get(uid)!))

/** All changes of a user's balance, newest first. */
export const beanLogOf = (world: World, { uid }: Person) => logsByUser(world, uid)

/** The only function that changes balances. So each balance equals the sum of its log. */
export function changeBeans(
  world: World,
  user: Person,
  delta: number,
  details: Omit<BeanChange, 'id' | 'delta' | 'created_at'>,
) {
  const log = beanLogOf(world, user)
  if (user.beans + delta < 0) refuse('算力豆余额不足')
  user.beans += delta
  log.unshift({ ...details, id: (log[0]?.id ?? 0) + 1, delta, created_at: world.now() })
}
