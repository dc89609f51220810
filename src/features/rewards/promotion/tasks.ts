import type { LevelTask } from '@/api/promotion'
import { formatYuanWithCents, toCents } from '@/domain/money/amount'

// In a task, `num` is the required number and `task` the one that the user has reached.

/** Units of the server's tasks, which always have this order: people, orders, money. */
const units = ['人', '笔', '元']
const MONEY_INDEX = 2

/** The missing number, such as 12人 or 1731.50元. 0 if the user has reached more than required. */
export function formatMissing({ num, task }: LevelTask, index: number) {
  // People and orders are counted in hundredths here, too.
  const missingCents = Math.max(0, toCents(num || 0) - toCents(task || 0))
  const text = index === MONEY_INDEX ? formatYuanWithCents(missingCents) : String(missingCents / 100)
  return text + (units[index] ?? '')
}

export const formatReached = ({ task = 0 }: LevelTask, index: number) =>
  index === MONEY_INDEX ? formatYuanWithCents(toCents(task)) : String(task)
