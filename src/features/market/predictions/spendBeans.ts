import { getUserComputeBeans } from '@/api/beans'
import type { Operation } from '@/api/parameters'
import { readBeans } from '@/domain/market/beans'
import { emitAppEvent } from '@/platform/events'
import { createOperation } from '@/session/operation'

export const fetchBalance = async () => readBeans((await getUserComputeBeans()).data).balance

/**
 * For calls that cost beans; `before` is the balance so far. When an answer is lost on its way back, the balance tells
 * whether the call has counted. Where that can't be heard either, the next try goes out as the same operation.
 */
export function createSpending() {
  const once = createOperation()

  return async <What extends object>(beans: number, before: number | undefined, call: (what: What & Operation) => Promise<unknown>, what: What) => {
    await once(async (operation: What & Operation) => {
      try {
        await call(operation)
      } catch (error) {
        const isUnanswered = typeof error === 'string'
        const now = isUnanswered && before !== undefined ? await fetchBalance().catch(() => undefined) : undefined
        if (now === undefined || before! - now !== beans) throw error
      }
    }, what)
    emitAppEvent('compute_beans_changed')
  }
}
