import type { World } from '.'
import { refuse } from '../routes'
import { yuan } from './goods'
import { state } from './state'

/** What somebody owns in the mall: money and earned commission in cents, points in whole ones. */
export interface Wallet {
  money: number
  commission: number
  points: number
}

/** A point pays one yuan. */
export const POINT_CENTS = 100

const wallets = state('wallets', () => new Map<number, Wallet>([[7, { money: 86_050, commission: 32_680, points: 640 }]]))

export function walletOf(world: World, uid: number) {
  const all = wallets.of(world)
  if (!all.has(uid)) all.set(uid, { money: 0, commission: 0, points: 0 })
  return all.get(uid)!
}

/** Takes money or points, or refuses in words when there isn't as much. */
export function takeFrom(wallet: Wallet, what: keyof Wallet, amount: number) {
  if (wallet[what] < amount) refuse({ money: '余额不足', commission: '可转入的佣金不足', points: '积分不足' }[what])
  wallet[what] -= amount
}

/** As the person's own record carries it. */
export function walletRecord(world: World, uid: number) {
  const { money, commission, points } = walletOf(world, uid)
  return { now_money: yuan(money), brokerage_price: yuan(commission), integral: points }
}
