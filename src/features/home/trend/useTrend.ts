import { shallowRef } from 'vue'
import { getMarketCategories, getMarketHome } from '@/api/marketHome'
import type { MarketCategory } from '@/api/marketHome'
import { readCategories } from '@/domain/market/product'
import { whilePageShows } from '@/platform/pages'
import { screenSnapshot } from '@/session/screenSnapshot'
import { isNetworkKnown } from '../frame/useGate'
import { pickNext, readTrend } from './trend'
import type { Trend } from './trend'

const PERIOD = 15_000
/** Milliseconds after which the figure isn't shown as the current one. */
const OLD = 120_000
const snapshot = screenSnapshot<Trend>('home_trend')

/**
 * Shows one category of the market after the other while the page is visible. Starts with the stored one of the last
 * run.
 */
export function useTrend() {
  const trend = shallowRef(snapshot.get())
  const setFormer = () => { if (trend.value) trend.value = { ...trend.value, isFormer: true } }
  setFormer()
  let categories: MarketCategory[] = []
  let loading = false
  let updatedAt = 0

  async function load() {
    if (loading || !isNetworkKnown()) return
    loading = true
    try {
      if (!categories.length) categories = readCategories((await getMarketCategories()).data)
      const next = pickNext(categories, trend.value?.category.code)
      const found = next && readTrend(next, (await getMarketHome(next.code)).data)
      if (!found) return
      snapshot.set(trend.value = found)
      updatedAt = Date.now()
    } catch (error) {
      console.warn('首页行情卡数据加载失败:', error)
      setFormer()
    } finally {
      loading = false
    }
  }

  whilePageShows(() => {
    if (Date.now() - updatedAt > OLD) setFormer()
    void load()
    const timer = setInterval(load, PERIOD)
    return () => clearInterval(timer)
  })

  return { trend, load }
}
