import { computed, reactive, ref, shallowRef } from 'vue'
import { favoriteMarketProduct, getFavoriteMarketProducts, unfavoriteMarketProduct } from '@/api/market'
import { findRows } from '@/domain/fields'
import { readProducts } from '@/domain/market/product'
import type { MarketProduct } from '@/domain/market/product'
import { emitAppEvent, useAppEvent } from '@/platform/events'
import { toast } from '@/platform/feedback'
import { answerFailure } from '@/screen/answerFailure'
import { asMember } from '@/screen/asMember'
import { useCurrent } from '@/screen/useCurrent'
import { useAppStore } from '@/session/store'

declare module '@/platform/events' {
  interface AppEvents {
    /** Somebody has taken a product among those they watch, or out of them. */
    market_favorite: { product: MarketProduct, kept: boolean }
  }
}

export const favoriteTabs = [{ value: 'all', label: '全部' }, { value: 'fav', label: '自选' }] as const
type Tab = typeof favoriteTabs[number]['value']

const PAGE = 100

/** All of them: a star has to be right on every row, however many there are. */
async function fetchAll() {
  const rows: unknown[] = []
  for (let page = 1; ; page++) {
    const { data } = await getFavoriteMarketProducts({ page, limit: PAGE })
    const found = findRows(data, 'list', 'products', 'favorites')
    rows.push(...found)
    if (!found.length || rows.length >= (data?.total ?? 0)) return readProducts(rows)
  }
}

/** The products that the person watches, and whether a table shows these or all. */
export function useFavorites(first: Tab = 'all') {
  const store = useAppStore()
  const products = shallowRef<readonly MarketProduct[]>([])
  const codes = computed(() => new Set(products.value.map(({ code }) => code)))
  /** Where an answer is still to come. */
  const sending = reactive(new Set<string>())
  /** The server has told them. */
  const known = ref(false)
  const failed = ref(false)
  let at = 0
  /** When the prices were true, in ms, if nothing newer could be had. */
  const late = ref<number>()
  const current = useCurrent()

  /** `quiet` for what nobody has asked for. */
  async function load({ quiet = true } = {}) {
    const wanted = current.begin()
    if (!quiet) failed.value = false
    if (!store.isLogin) {
      products.value = []
      known.value = failed.value = false
      late.value = undefined
      return
    }
    try {
      const found = await fetchAll()
      if (!wanted()) return
      products.value = found
      known.value = true
      failed.value = false
      at = Date.now()
      late.value = undefined
    } catch (error) {
      if (!wanted()) return
      failed.value = !known.value
      if (known.value) late.value = at
      if (!quiet) void answerFailure(error, '自选获取失败')
    }
  }

  useAppEvent('market_favorite', ({ product, kept }) => {
    current.cancel() // an answer that is under way doesn't know it yet
    const others = products.value.filter(({ code }) => code !== product.code)
    products.value = kept ? [product, ...others] : others
    if (!known.value) void load()
  })

  const chosen = ref(first)
  const tab = computed({
    get: () => store.isLogin ? chosen.value : 'all', // nobody says of visitors that they watch nothing
    set: now => now === 'all' ? chosen.value = now : asMember(() => {
      chosen.value = now
      void load({ quiet: false })
    }),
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
      void answerFailure(error, kept ? '添加自选失败' : '取消自选失败')
    } finally {
      sending.delete(code)
    }
  })

  return reactive({
    products,
    codes,
    waiting: computed(() => store.isLogin && !known.value && !failed.value),
    /** Nobody knows which they are: an empty list would say that there are none. */
    failed,
    late,
    tab,
    load,
    toggle,
  })
}

export type Favorites = ReturnType<typeof useFavorites>
