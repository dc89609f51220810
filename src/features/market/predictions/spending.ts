import { getComputeBeansLogs, getUserComputeBeans } from '@/api/beans'
import { createMarketPrediction, predictMarketCategory, voteMarketPrediction } from '@/api/predictions'
import { findRows, firstTruthy } from '@/domain/fields'
import { readBeans } from '@/domain/market/beans'
import { createOperation } from '@/session/operation'
import { readTime } from '@/ui/formatTime'
import { readEntry } from '../beans/log'
import type { Trend } from '../news/opinion'
import type { Side } from './question'

export const fetchBalance = async () => ({ data: readBeans((await getUserComputeBeans()).data).balance })

/** One side of a question, or of what people think of a category. */
export type Choice = { title: string } & ({ question: string, side: Side } | { category: string, side: Trend })

export const topicOf = (choice: Choice) => 'question' in choice ? choice.question : choice.category

/** What beans went for stands in the person's own account of them. */
async function hasSpent(since: number, isIt: (entry: ReturnType<typeof readEntry>) => boolean) {
  const { data } = await getComputeBeansLogs({ page: 1, limit: 20 })
  return findRows(data, 'list', 'items', 'records')
    .some(row => (readTime(firstTruthy(row, 'created_at'))?.getTime() ?? 0) >= since && isIt(readEntry(row))) || undefined
}

const where = '算力豆明细'

export const staking = createOperation('stake', {
  async send({ beans, ...choice }: Choice & { beans: number }) {
    if ('question' in choice) await voteMarketPrediction(choice.question, { beans, side: choice.side })
    else await predictMarketCategory(choice.category, { beans, side: choice.side })
    return true
  },
  find: ({ title, beans }, since) => hasSpent(since, ({ asked, text, amount }) => !asked && (!title || text === title.trim()) && amount === `-${beans}`),
  about: topicOf,
  where,
  another: ({ beans }) => `刚才的${beans}算力豆已经投入，还要再投入吗？`,
})

/** Asks everybody something. */
export const asking = createOperation('prediction', {
  send: async (question: Parameters<typeof createMarketPrediction>[0]) => Boolean(await createMarketPrediction(question)),
  find: (_, since) => hasSpent(since, ({ asked }) => asked),
  where,
  another: () => '刚才的预测已经发起，还要再发起一个吗？',
})
