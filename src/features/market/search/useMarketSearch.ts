import { getMarketSearch } from '@/api/market'
import type { MarketSearchReply } from '@/api/market'
import { readProducts } from '@/domain/market/product'
import { searchHistory } from '@/domain/searchHistory'
import { useLoad } from '@/screen/useLoad'
import { readHeadlines } from '../home/headlines'

/** The last searches, newest first. Sent to the server as a hint. */
const history = searchHistory('trend_search_history', { most: 3, ignoresCase: true })

const readFound = (products: MarketSearchReply['products'], news: MarketSearchReply['news']) =>
  ({ products: readProducts(products).filter(({ name, code }) => name || code), news: readHeadlines(news) })

export function useMarketSearch() {
  let request = { words: '', former: [] as string[] }
  const found = useLoad(async () => {
    const { words, former } = request
    const { data } = await getMarketSearch(words, former)
    const isGuess = !data.has_result
    return { data: { words, isGuess, ...isGuess ? readFound(data.guess_products, data.guess_news) : readFound(data.products, data.news) } }
  }, { lazy: true, onFailure: () => {} }) // the page shows the error in place of the results

  function search(words: string) {
    if (!words || found.failure) found.clear() // the old results belong to another text
    if (!words) return
    request = { words, former: history.read() }
    history.remember(words)
    void found.reload()
  }

  return { found, search }
}
