import type { LevelTask } from '@/api/promotion'
import { formatCents, toCents } from '@/domain/money/amount'

/** Units of the server's tasks, which always have this order: people, orders, money. */
const units = ['人', '笔', '元']
const MONEY_INDEX = 2

/** 12人 or 1731.50元. 0 if the task is more than complete. */
export const formatMissing = ({ num, task }: LevelTask, index: number) => {
  const missing = Math.max(0, toCents(num) - toCents(task))
  return (index === MONEY_INDEX ? formatCents(missing) : String(missing / 100)) + (units[index] ?? '')
}

export const formatReached = ({ task = 0 }: LevelTask, index: number) => index === MONEY_INDEX ? formatCents(toCents(task)) : String(task)
