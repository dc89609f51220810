import { getMarketSearch } from '@/api/market'
import { isRecord } from '@/domain/fields'
import { formatSigned, readFigure } from '@/domain/market/figures'
import { readProducts } from '@/domain/market/product'
import { searchHistory } from '@/domain/searchHistory'
import { useLoad } from '@/screen/useLoad'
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
  let wanted = { words: '', former: [] as string[] }
  const found = useLoad(async () => {
    const { words, former } = wanted
    const { data } = await getMarketSearch(words, former)
    const isGuess = !data?.has_result
    return { data: { words, isGuess, ...isGuess ? readFound(data?.guess_products, data?.guess_news) : readFound(data.products, data.news) } }
  }, { lazy: true, onFailure: () => {} }) // the page says it in the place of the results

  function search(words: string) {
    if (!words || found.failure) found.clear() // what was there belongs to other words
    if (!words) return
    wanted = { words, former: history.read() }
    history.remember(words)
    void found.reload()
  }

  return { found, search }
}
