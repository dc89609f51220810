import { shallowRef } from 'vue'
import { getMarketCategories, getMarketHome } from '@/api/marketHome'
import type { MarketCategory } from '@/api/marketHome'
import { readCategories } from '@/domain/market/product'
import { whilePageShows } from '@/platform/pages'
import { useBackgroundLoad } from '@/screen/useBackgroundLoad'
import { screenSnapshot } from '@/session/screenSnapshot'
import { hasBeenOnline } from '../frame/useNetworkRecovery'
import { pickNextCategory, readTrend } from './trend'
import type { Trend } from './trend'

const UPDATE_INTERVAL = 15_000
/** An older trend is shown in grey. */
const MAX_AGE = 120_000
const snapshot = screenSnapshot<Trend>('home_trend')

/**
 * Shows one category of the market after the other while the page is visible. Starts with the stored one of the last
 * run.
 */
export function useTrend() {
  const trend = shallowRef(snapshot.get())
  const markOutdated = () => {
    if (trend.value) trend.value = { ...trend.value, isOutdated: true }
  }
  markOutdated()
  let categories: MarketCategory[] = []
  let isLoading = false
  let updatedAt = 0

  const load = useBackgroundLoad(async () => {
    if (isLoading || !hasBeenOnline()) return // at the first start, the phone may still ask for access to the network
    isLoading = true
    try {
      if (!categories.length) categories = readCategories((await getMarketCategories()).data)
      const nextCategory = pickNextCategory(categories, trend.value?.category.code)
      const newTrend = nextCategory && readTrend(nextCategory, (await getMarketHome(nextCategory.code)).data)
      if (!newTrend) return
      trend.value = newTrend
      snapshot.set(newTrend)
      updatedAt = Date.now()
    } catch (error) {
      markOutdated()
      throw error
    } finally {
      isLoading = false
    }
  })

  whilePageShows(() => {
    if (Date.now() - updatedAt > MAX_AGE) markOutdated()
    void load()
    const timer = setInterval(load, UPDATE_INTERVAL)
    return () => clearInterval(timer)
  })

  return { trend, load }
}
