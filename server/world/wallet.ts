import type { World } from '.'
import { refuse } from '../routes'
import { formatYuanWithCents } from './goods'
import { DEMO_UID } from './seed/people'
import { seedCommissions, seedMoney, seedPoints } from './seed/rewards'
import { worldStateById } from './worldState'

/** Balance and commission in cents, and points. */
interface Wallet {
  money: number
  commission: number
  points: number
}

/** A change of a balance. */
export interface LedgerEntry {
  id: number
  title: string
  /** Cents or points, positive or negative. */
  amount: number
  created_at: number
  /** Time when commission becomes available. Until then, the order may be refunded. */
  free_at?: number
  /** The order that earned the commission. */
  order_id?: number
}

/** Value of a point in cents. */
export const POINT_CENTS = 100

/** Days until commission becomes available. */
export const FREEZE_DAYS = 15

export const TOP_UP_TITLE = '余额充值'

const demoWallet: Readonly<Wallet> = { money: 86_050, commission: 32_680, points: 640 }

export const walletOf = worldStateById('wallets', (uid): Wallet =>
  uid === DEMO_UID ? { ...demoWallet } : { money: 0, commission: 0, points: 0 },
)

const ledgers = worldStateById('ledgers', (uid, { startedAt }): Record<keyof Wallet, LedgerEntry[]> => {
  if (uid !== DEMO_UID) return { money: [], commission: [], points: [] }
  return {
    money: seedMoney(startedAt),
    commission: seedCommissions(startedAt),
    points: seedPoints(startedAt, demoWallet.points),
  }
})

/** Newest first. Releases commission that has become available. */
export function ledgerOf(world: World, uid: number, account: keyof Wallet) {
  const entries = ledgers(world, uid)[account]
  for (const entry of entries) {
    if (!entry.free_at || entry.free_at > world.now()) continue
    delete entry.free_at
    walletOf(world, uid)[account] += entry.amount
  }
  return entries
}

/** Changes a balance. Refuses if it is too low. Returns a function that undoes the change. */
export function addLedgerEntry(world: World, uid: number, account: keyof Wallet, amount: number, title: string) {
  const entries = ledgerOf(world, uid, account)
  const wallet = walletOf(world, uid)
  if (wallet[account] + amount < 0)
    refuse({ money: '余额不足', commission: '可用的佣金不足', points: '积分不足' }[account])
  const entry = { id: (entries[0]?.id ?? 0) + 1, title, amount, created_at: world.now() }
  wallet[account] += amount
  if (amount) entries.unshift(entry)
  return () => {
    wallet[account] -= amount
    if (amount) entries.splice(entries.indexOf(entry), 1)
  }
}

/** Adds commission that becomes available after `FREEZE_DAYS`. */
export function addFrozenCommission(world: World, uid: number, amount: number, title: string, order_id: number) {
  const entries = ledgerOf(world, uid, 'commission')
  entries.unshift({
    id: (entries[0]?.id ?? 0) + 1,
    title,
    amount,
    created_at: world.now(),
    free_at: world.now() + FREEZE_DAYS * 86400,
    order_id,
  })
}

/**
 * Reduces frozen commission after a refund, and returns whether there was any. `share` is the part of the commission
 * that remains, from 0 to 1.
 */
export function reduceFrozenCommission(world: World, uid: number, order_id: number, share: number) {
  const entries = ledgerOf(world, uid, 'commission')
  const entry = entries.find(entry => entry.free_at && entry.order_id === order_id)
  if (!entry) return false
  entry.amount = Math.round(entry.amount * share)
  if (!entry.amount) entries.splice(entries.indexOf(entry), 1)
  return true
}

/** The part of the user's own record that concerns the wallet. */
export function walletRecord(world: World, uid: number) {
  const frozen = ledgerOf(world, uid, 'commission').reduce(
    (sum, { amount, free_at }) => sum + (free_at ? amount : 0),
    0,
  )
  const { money, commission, points } = walletOf(world, uid)
  return {
    now_money: formatYuanWithCents(money),
    brokerage_price: formatYuanWithCents(commission),
    lock_brokerage: formatYuanWithCents(frozen),
    broken_day: FREEZE_DAYS,
    integral: points,
  }
}
