import type { Person, World } from '.'
import { refuse } from '../routes'
import { seedLog, seedRecharges } from './seed/beans'
import { state, stateOfEach } from './state'

export interface BeanChange {
  id: number
  delta: number
  title: string
  /** 发起预测, 参与预测. */
  tag?: string
  /** What was guessed: 能, 看跌. */
  side?: string
  /** 胜利, 落败, 待开奖. */
  result?: string
  created_at: number
}

export interface Recharge {
  order_no: string
  uid: number
  cents: number
  channel: 'alipay' | 'wechat'
  created_at: number
  /** Missing until the money is there. */
  paid_at?: number
}

/** The newest first. */
export const recharges = state('recharges', world => seedRecharges(world.begun))

/** A cent buys a bean. */
export const beansFor = ({ cents }: Recharge) => cents

const logs = stateOfEach('bean logs', (uid, world): BeanChange[] => seedLog(world, world.people.get(uid)!))

/** Why somebody's balance is what it is, the newest first. */
export const beanLogOf = (world: World, { uid }: Person) => logs(world, uid)

/** Beans come and go only here, so that everybody's balance is the sum of their log. */
export function changeBeans(world: World, user: Person, delta: number, what: Omit<BeanChange, 'id' | 'delta' | 'created_at'>) {
  const log = beanLogOf(world, user)
  if (user.beans + delta < 0) refuse('算力豆余额不足')
  user.beans += delta
  log.unshift({ ...what, id: (log[0]?.id ?? 0) + 1, delta, created_at: world.now() })
}
