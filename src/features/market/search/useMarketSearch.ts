import { reactive, ref, shallowRef } from 'vue'
import { getMarketSearch } from '@/api/market'
import { isRecord } from '@/domain/fields'
import { formatSigned, readFigure } from '@/domain/market/figures'
import { readProducts } from '@/domain/market/product'
import { searchHistory } from '@/domain/searchHistory'
import { toProblem } from '@/screen/problem'
import type { Problem } from '@/screen/problem'
import { useCurrent } from '@/screen/useCurrent'
import { readHeadlines } from '../home/headlines'

/** What was searched last, the newest first: the server takes it as a hint. */
const history = searchHistory('trend_search_history', { most: 3, ignoresCase: true })

/** Here a rate may come as a fraction: 0.024 is 2.4%. */
function withPercent(row: unknown) {
  if (!isRecord(row)) return row
  const rate = row.rate ?? row.change_pct ?? row.percent ?? row.ChangePct24H
  const figure = typeof rate === 'string' && rate.includes('%') ? undefined : readFigure(rate)
  return figure === undefined ? row : { ...row, rate: formatSigned(Math.abs(figure) <= 1 ? figure * 100 : figure, 2, '%') }
}

const readFound = (products: unknown, news: unknown) => ({
  products: readProducts(Array.isArray(products) ? products.map(withPercent) : []).filter(({ name, code }) => name || code),
  news: readHeadlines(news),
})

export function useMarketSearch() {
  /** What the results on the screen belong to. */
  const words = ref('')
  const found = shallowRef<ReturnType<typeof readFound> & { isGuess: boolean }>()
  const loading = ref(false)
  const problem = shallowRef<Problem>()
  const current = useCurrent()

  async function search(wanted: string) {
    const still = current.begin()
    problem.value = undefined
    loading.value = Boolean(wanted)
    if (!wanted) {
      words.value = ''
      found.value = undefined
      return
    }
    const former = history.read()
    history.remember(wanted)
    try {
      const { data } = await getMarketSearch(wanted, former)
      if (still.isOutdatedByLogin()) return await search(wanted)
      if (!still()) return
      const isGuess = !data?.has_result
      found.value = { isGuess, ...isGuess ? readFound(data?.guess_products, data?.guess_news) : readFound(data.products, data.news) }
      words.value = wanted
    } catch (error) {
      if (still.isOutdatedByLogin()) return await search(wanted)
      if (!still()) return
      found.value = undefined // it belongs to other words
      problem.value = await toProblem(error)
    }
    loading.value = false
  }

  return reactive({ words, found, loading, problem, search })
}
