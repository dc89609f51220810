import { getUserComputeBeans } from '@/api/beans'
import { readBeans } from '@/domain/market/beans'
import { emitAppEvent } from '@/platform/events'

export const fetchBalance = async () => readBeans((await getUserComputeBeans()).data).balance

/**
 * For calls that cost beans; `before` is the balance so far. An answer can be lost on its way back: then the balance
 * tells that the call has counted, and nobody pays twice.
 */
export async function spendBeans(beans: number, before: number | undefined, send: () => Promise<unknown>) {
  try {
    await send()
  } catch (error) {
    const isUnanswered = typeof error === 'string'
    const now = isUnanswered && before !== undefined ? await fetchBalance().catch(() => undefined) : undefined
    if (now === undefined || before! - now !== beans) throw error
  }
  emitAppEvent('compute_beans_changed')
}
