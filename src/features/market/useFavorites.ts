import { computed, reactive, shallowRef } from 'vue'
import { favoriteMarketProduct, getFavoriteMarketProducts, unfavoriteMarketProduct } from '@/api/market'
import { findRows } from '@/domain/fields'
import { readProducts } from '@/domain/market/product'
import type { MarketProduct } from '@/domain/market/product'
import { sayWhy } from '@/domain/market/useMarketTask'
import { emitAppEvent, useAppEvent } from '@/platform/events'
import { toast } from '@/platform/feedback'
import { asMember } from '@/screen/asMember'
import { useCurrent } from '@/screen/useCurrent'
import { useAppStore } from '@/session/store'

declare module '@/platform/events' {
  interface AppEvents {
    /** Somebody has taken a product among those they watch, or out of them. */
    market_favorite: { product: MarketProduct, kept: boolean }
  }
}

const PAGE = 100

/** All of them: a star has to be right on every row, however many there are. */
async function fetchAll() {
  const rows: unknown[] = []
  for (let page = 1; ; page++) {
    const { data } = await getFavoriteMarketProducts({ page, limit: PAGE })
    const found = findRows(data, 'list', 'products', 'favorites')
    rows.push(...found)
    const total = Number(data?.total ?? 0)
    if (!found.length || rows.length >= total) return readProducts(rows)
  }
}

/** The products that the person watches. */
export function useFavorites() {
  const store = useAppStore()
  const products = shallowRef<readonly MarketProduct[]>([])
  const codes = computed(() => new Set(products.value.map(({ code }) => code)))
  /** Where an answer is still to come. */
  const sending = reactive(new Set<string>())
  const loading = shallowRef(false)
  const current = useCurrent()

  /** `quiet` for what nobody has asked for. */
  async function load({ quiet = true } = {}) {
    const wanted = current.begin()
    if (!store.isLogin) {
      products.value = []
      return
    }
    loading.value = true
    try {
      const found = await fetchAll()
      if (wanted()) products.value = found
    } catch (error) {
      if (wanted() && !quiet) void sayWhy(error, '自选获取失败')
    }
    loading.value = false
  }

  useAppEvent('market_favorite', ({ product, kept }) => {
    current.cancel() // an answer that is under way doesn't know it yet
    loading.value = false
    const others = products.value.filter(({ code }) => code !== product.code)
    products.value = kept ? [product, ...others] : others
  })

  const toggle = (product: MarketProduct) => asMember(async () => {
    const { code } = product
    if (!code) return toast('产品信息获取失败')
    if (sending.has(code)) return
    const kept = !codes.value.has(code)
    sending.add(code)
    try {
      await (kept ? favoriteMarketProduct(code) : unfavoriteMarketProduct(code))
      emitAppEvent('market_favorite', { product, kept })
      toast(kept ? '已添加自选' : '已取消自选')
    } catch (error) {
      void sayWhy(error, kept ? '添加自选失败' : '取消自选失败')
    } finally {
      sending.delete(code)
    }
  })

  return reactive({ products, codes, loading, load, toggle })
}

export type Favorites = ReturnType<typeof useFavorites>
