import type { LevelTask } from '@/api/promotion'
import { formatCents, toCents } from '@/domain/money/amount'

/** What the server's tasks count, in their order: people, orders, money. */
const units = ['人', '笔', '元']
const MONEY = 2

/** 12人, 1731.50元; nothing is missing from what is more than done. */
export const missingText = ({ num, task }: LevelTask, place: number) => {
  const missing = Math.max(0, toCents(num) - toCents(task))
  return (place === MONEY ? formatCents(missing) : String(missing / 100)) + (units[place] ?? '')
}

export const reachedText = ({ task = 0 }: LevelTask, place: number) => place === MONEY ? formatCents(toCents(task)) : String(task)
