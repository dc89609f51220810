import { getMarketSearch } from '@/api/market'
import type { MarketSearchReply } from '@/api/market'
import { readProducts } from '@/domain/market/product'
import { searchHistory } from '@/domain/searchHistory'
import { useLoad } from '@/screen/useLoad'
import { readHeadlines } from '../home/headlines'

/** The user's last searches, newest first. The server bases its suggestions on them. */
const history = searchHistory('trend_search_history', { maxCount: 3, ignoresCase: true })

const readResults = (products: MarketSearchReply['products'], news: MarketSearchReply['news']) => ({
  products: readProducts(products).filter(({ name, code }) => name || code),
  news: readHeadlines(news),
})

/** Searches products and news. Without a result, the server sends suggestions. */
export function useMarketSearch() {
  let latestRequest = { keyword: '', previousKeywords: [] as string[] }
  const results = useLoad(
    async () => {
      const { keyword, previousKeywords } = latestRequest
      const { data } = await getMarketSearch(keyword, previousKeywords)
      const lists = data.has_result
        ? readResults(data.products, data.news)
        : readResults(data.guess_products, data.guess_news)
      return { data: { keyword, isSuggestion: !data.has_result, ...lists } }
    },
    { lazy: true, onFailure: () => {} }, // no toast: the page shows the error in place of the results
  )

  function search(keyword: string) {
    if (!keyword) return results.clear()
    latestRequest = { keyword, previousKeywords: history.read() }
    history.add(keyword)
    void (results.data?.keyword === keyword ? results.reload() : results.reset())
  }

  return { results, search }
}
