import { getMarketSearch } from '@/api/market'
import type { MarketSearchReply } from '@/api/market'
import { readProducts } from '@/domain/market/product'
import { searchHistory } from '@/domain/searchHistory'
import { useLoad } from '@/screen/useLoad'
import { readHeadlines } from '../home/headlines'

/** The last searches, newest first. The server uses them for suggestions. */
const history = searchHistory('trend_search_history', { maxCount: 3, ignoresCase: true })

const readResults = (products: MarketSearchReply['products'], news: MarketSearchReply['news']) =>
  ({ products: readProducts(products).filter(({ name, code }) => name || code), news: readHeadlines(news) })

/** Searches products and news. Without a result, the server sends suggestions. */
export function useMarketSearch() {
  let request = { keyword: '', previousKeywords: [] as string[] }
  const results = useLoad(async () => {
    const { keyword, previousKeywords } = request
    const { data } = await getMarketSearch(keyword, previousKeywords)
    const found = data.has_result ? readResults(data.products, data.news) : readResults(data.guess_products, data.guess_news)
    return { data: { keyword, isSuggestion: !data.has_result, ...found } }
  }, { lazy: true, onFailure: () => {} }) // the page shows the error in place of the results

  function search(keyword: string) {
    if (!keyword || results.failure) results.clear() // the old results belong to another text
    if (!keyword) return
    request = { keyword, previousKeywords: history.read() }
    history.add(keyword)
    void results.reload()
  }

  return { results, search }
}
