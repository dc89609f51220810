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
import { useCachedLoad } from './useCachedLoad'

declare module '@/platform/events' {
  interface AppEvents {
    /** The user has added a product to their favourites, or removed it. */
    market_favorite: { product: MarketProduct; isFavorite: boolean }
  }
}

export const favoriteTabs = [
  { value: 'all', label: '全部' },
  { value: 'fav', label: '自选' },
] as const
type Tab = (typeof favoriteTabs)[number]['value']

const PAGE_SIZE = 100

/** Loads all pages, because the star of every row depends on them. */
async function fetchAllFavorites() {
  const productsByKey = new Map<string, MarketProduct>()
  for (let page = 1; ; page++) {
    const { list, total } = (await getFavoriteMarketProducts({ page, limit: PAGE_SIZE })).data
    const previousSize = productsByKey.size
    // The second argument keeps the keys of products without an id and a code apart.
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
  const loadedProducts = useCachedLoad(
    () => String(store.uid ?? ''),
    async () => (store.isLogin ? fetchAllFavorites() : []),
  )
  const products = computed(() => loadedProducts.data ?? [])
  const codes = computed(() => new Set(products.value.map(({ code }) => code)))

  async function load(options?: { silent?: boolean }) {
    const error = await loadedProducts.load(options)
    if (error) void showError(error, '自选获取失败')
  }

  useAppEvent('market_favorite', ({ product, isFavorite }) => {
    const others = products.value.filter(({ code }) => code !== product.code)
    loadedProducts.setData(isFavorite ? [product, ...others] : others)
  })

  const chosenTab = ref(initialTab)
  const tab = computed({
    get: () => (store.isLogin ? chosenTab.value : 'all'), // visitors have no favourites
    set(newTab) {
      if (newTab === 'all') chosenTab.value = newTab
      else {
        requireLogin(() => {
          chosenTab.value = newTab
          void load()
        })
      }
    },
  })

  async function toggle(product: MarketProduct) {
    const { code } = product
    if (!code) return toast('产品信息获取失败')
    const shouldAdd = !codes.value.has(code)
    const announce = (isFavorite: boolean) => emitAppEvent('market_favorite', { product, isFavorite })
    const wereLoaded = loadedProducts.data !== undefined
    await optimisticToggle(`market product ${code}`, {
      apply: () => announce(shouldAdd),
      rollback: () => announce(!shouldAdd),
      async send() {
        await (shouldAdd ? favoriteMarketProduct : unfavoriteMarketProduct)(code)
        toast(shouldAdd ? '已添加自选' : '已取消自选')
      },
    })
    if (!wereLoaded) void load({ silent: true }) // the list now has only this product
  }

  return reactive({
    products,
    codes,
    initialLoading: computed(() => store.isLogin && !loadedProducts.data && !loadedProducts.failure),
    /** The favourites are unknown. An empty list would look as if there were none. */
    hasFailed: computed(() => !loadedProducts.data && Boolean(loadedProducts.failure)),
    outdatedSince: computed(() => loadedProducts.outdatedSince),
    failure: computed(() => loadedProducts.failure),
    tab,
    load,
    toggle,
  })
}

export type Favorites = ReturnType<typeof useFavorites>
