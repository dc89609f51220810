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
import { useLoadByName } from './useLoadByName'

declare module '@/platform/events' {
  interface AppEvents {
    /** The user has added a product to their favourites, or removed it. */
    market_favorite: { product: MarketProduct, kept: boolean }
  }
}

export const favoriteTabs = [{ value: 'all', label: '全部' }, { value: 'fav', label: '自选' }] as const
type Tab = typeof favoriteTabs[number]['value']

const PAGE = 100

/** Loads all pages, because the star of every row depends on them. */
async function fetchAll() {
  const found = new Map<string, MarketProduct>()
  for (let page = 1; ; page++) {
    const { list, total } = (await getFavoriteMarketProducts({ page, limit: PAGE })).data
    const before = found.size
    for (const product of readProducts(list, before)) found.set(product.key, product)
    // Without a total, the last page is the one that isn't full or repeats the former ones.
    if (found.size === before || (total ? found.size >= total : list.length < PAGE)) return [...found.values()]
  }
}

/** The user's favourite products, and whether a table shows only them. */
export function useFavorites(initialTab: Tab = 'all') {
  const store = useAppStore()
  const loaded = useLoadByName(() => String(store.uid ?? ''), async () => store.isLogin ? fetchAll() : [])
  const products = computed(() => loaded.data ?? [])
  const codes = computed(() => new Set(products.value.map(({ code }) => code)))

  /** `quiet` for reloads that the user hasn't requested. */
  async function load({ quiet = true } = {}) {
    const failure = await (quiet ? loaded.refresh() : loaded.load())
    if (failure) void showError(failure, '自选获取失败')
  }

  useAppEvent('market_favorite', ({ product, kept }) => {
    const others = products.value.filter(({ code }) => code !== product.code)
    loaded.put(kept ? [product, ...others] : others)
  })

  const chosenTab = ref(initialTab)
  const tab = computed({
    get: () => store.isLogin ? chosenTab.value : 'all', // visitors have no favourites
    set: now => now === 'all' ? chosenTab.value = now : requireLogin(() => {
      chosenTab.value = now
      void load({ quiet: false })
    }),
  })

  async function toggle(product: MarketProduct) {
    const { code } = product
    if (!code) return toast('产品信息获取失败')
    const shouldKeep = !codes.value.has(code)
    const announce = (kept: boolean) => emitAppEvent('market_favorite', { product, kept })
    const isKnown = loaded.data !== undefined
    await optimisticToggle(`market product ${code}`, {
      apply: () => announce(shouldKeep),
      rollback: () => announce(!shouldKeep),
      async send() {
        await (shouldKeep ? favoriteMarketProduct : unfavoriteMarketProduct)(code)
        toast(shouldKeep ? '已添加自选' : '已取消自选')
      },
    })
    if (!isKnown) void load() // loads the other favourites, which weren't loaded yet
  }

  return reactive({
    products,
    codes,
    waiting: computed(() => store.isLogin && !loaded.data && !loaded.problem),
    /** The favourites are unknown. An empty list would look as if there were none. */
    failed: computed(() => !loaded.data && Boolean(loaded.problem)),
    late: computed(() => loaded.late),
    problem: computed(() => loaded.problem),
    tab,
    load,
    toggle,
  })
}

export type Favorites = ReturnType<typeof useFavorites>
