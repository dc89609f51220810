import type { CategoryOpinionRecord } from '@/api/predictions'

/** The expected trend of a category's prices. */
export type Trend = 'bull' | 'bear'
export const trendNames: Record<Trend, string> = { bull: '看涨', bear: '看跌' }

interface Opinion {
  /** Empty if the server sends none. */
  categoryName: string
  /** Percent of the beans on rising prices, and on falling ones. */
  shares: readonly [number, number]
  /** Beans (算力豆) that users have staked on each trend. */
  beans: Record<Trend, number>
}

export const readOpinion = ({
  category_name,
  bull_pct = 0,
  bear_pct = 0,
  bull_beans = 0,
  bear_beans = 0,
}: CategoryOpinionRecord): Opinion => ({
  categoryName: category_name.trim(),
  shares: [bull_pct, bear_pct],
  beans: { bull: bull_beans, bear: bear_beans },
})

/** 9999豆, 2.5w豆. Only multiples of 10,000 have no decimal. */
export function formatStakes(beans: number) {
  if (beans < 10_000) return `${beans}豆`
  const decimals = beans % 10_000 === 0 ? 0 : 1
  const tenThousands = Math.round(beans / 1000) / 10
  return `${tenThousands.toFixed(decimals)}w豆`
}
