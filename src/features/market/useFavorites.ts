import { computed, reactive, ref } from 'vue'
import { favoriteMarketProduct, getFavoriteMarketProducts, unfavoriteMarketProduct } from '@/api/market'
import { readProducts } from '@/domain/market/product'
import type { MarketProduct } from '@/domain/market/product'
import { emitAppEvent, useAppEvent } from '@/platform/events'
import { toast } from '@/platform/feedback'
import { optimisticToggle } from '@/screen/optimisticToggle'
import { requireLogin } from '@/screen/requireLogin'
import { showError } from '@/screen/showError'
import { useAppStore } from '@/session/store'
import { useLoadByKey } from './useLoadByKey'

declare module '@/platform/events' {
  interface AppEvents {
    /** The user has added a product to their favourites, or removed it. */
    market_favorite: { product: MarketProduct, isFavorite: boolean }
  }
}

export const favoriteTabs = [{ value: 'all', label: '全部' }, { value: 'fav', label: '自选' }] as const
type Tab = typeof favoriteTabs[number]['value']

const PAGE_SIZE = 100

/** Loads all pages, because the star of every row depends on them. */
async function fetchAll() {
  const productsByKey = new Map<string, MarketProduct>()
  for (let page = 1; ; page++) {
    const { list, total } = (await getFavoriteMarketProducts({ page, limit: PAGE_SIZE })).data
    const previousSize = productsByKey.size
    for (const product of readProducts(list, previousSize)) productsByKey.set(product.key, product)
    // The server may omit the total, and may repeat the last page.
    const hasNewProducts = productsByKey.size > previousSize
    const isComplete = total ? productsByKey.size >= total : list.length < PAGE_SIZE
    if (!hasNewProducts || isComplete) return [...productsByKey.values()]
  }
}

/** The user's favourite products, and whether a table shows only them. */
export function useFavorites(initialTab: Tab = 'all') {
  const store = useAppStore()
  const loaded = useLoadByKey(() => String(store.uid ?? ''), async () => store.isLogin ? fetchAll() : [])
  const products = computed(() => loaded.data ?? [])
  const codes = computed(() => new Set(products.value.map(({ code }) => code)))

  /** `silent` for reloads that the user hasn't requested. */
  async function load({ silent = true } = {}) {
    const failure = await (silent ? loaded.refresh() : loaded.load())
    if (failure) void showError(failure, '自选获取失败')
  }

  useAppEvent('market_favorite', ({ product, isFavorite }) => {
    const others = products.value.filter(({ code }) => code !== product.code)
    loaded.put(isFavorite ? [product, ...others] : others)
  })

  const chosenTab = ref(initialTab)
  const tab = computed({
    get: () => store.isLogin ? chosenTab.value : 'all', // visitors have no favourites
    set(newTab) {
      if (newTab === 'all') chosenTab.value = newTab
      else {
        requireLogin(() => {
          chosenTab.value = newTab
          void load({ silent: false })
        })
      }
    },
  })

  async function toggle(product: MarketProduct) {
    const { code } = product
    if (!code) return toast('产品信息获取失败')
    const shouldAdd = !codes.value.has(code)
    const announce = (isFavorite: boolean) => emitAppEvent('market_favorite', { product, isFavorite })
    const wasLoaded = loaded.data !== undefined
    await optimisticToggle(`market product ${code}`, {
      apply: () => announce(shouldAdd),
      rollback: () => announce(!shouldAdd),
      async send() {
        await (shouldAdd ? favoriteMarketProduct : unfavoriteMarketProduct)(code)
        toast(shouldAdd ? '已添加自选' : '已取消自选')
      },
    })
    if (!wasLoaded) void load() // loads the other favourites, which weren't loaded yet
  }

  return reactive({
    products,
    codes,
    initialLoading: computed(() => store.isLogin && !loaded.data && !loaded.problem),
    /** The favourites are unknown. An empty list would look as if there were none. */
    hasFailed: computed(() => !loaded.data && Boolean(loaded.problem)),
    outdatedSince: computed(() => loaded.outdatedSince),
    problem: computed(() => loaded.problem),
    tab,
    load,
    toggle,
  })
}

export type Favorites = ReturnType<typeof useFavorites>
