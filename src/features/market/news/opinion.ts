import { firstNonEmptyText, valuesOf } from '@/domain/fields'
import { readNumber } from '@/domain/readNumber'

/** Whether people think that a category's prices rise or fall. */
export type Trend = 'bull' | 'bear'
export const trendNames: Record<Trend, string> = { bull: '看涨', bear: '看跌' }

interface Opinion {
  /** Missing where the server doesn't say it. */
  category: string
  /** In percent: rising, falling. */
  shares: readonly [number, number]
  beans: Record<Trend, number>
}

export function readOpinion(answer: unknown): Opinion {
  const figure = (name: string) => readNumber(valuesOf(answer, name)[0])
  return {
    category: firstNonEmptyText(...valuesOf(answer, 'category_name')),
    shares: [figure('bull_pct'), figure('bear_pct')],
    beans: { bull: figure('bull_beans'), bear: figure('bear_beans') },
  }
}

/** 9999豆, 2.5w豆 */
export const formatStakes = (beans: number) =>
  beans < 10_000 ? `${beans}豆` : `${(beans / 10_000).toFixed(beans % 10_000 ? 1 : 0)}w豆`
