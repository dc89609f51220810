import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { getMarketProducts } from '@/api/market'
import { readProducts } from '@/domain/market/product'
import type { MarketProduct } from '@/domain/market/product'
import { getServerTime } from '@/platform/serverTime'
import { usePagedList } from '@/screen/usePagedList'
import { useOutdatedSince, usePolling } from '../usePolling'

const MAX_PAGE_SIZE = 100

/** The products of a category, page by page. Their prices are reloaded regularly. */
export function useCategoryProducts(categoryCode: string) {
  async function fetchPage(page: number, limit: number) {
    const { list } = (await getMarketProducts(categoryCode, { page, limit })).data
    const previousCount = (page - 1) * limit
    // The position in the whole list is the key of a product without an id and a code.
    return readProducts(list, previousCount)
  }

  /** The latest prices, by the key of the product. They replace those of the loaded rows. */
  const latestByKey = shallowRef(new Map<string, MarketProduct>())
  const pricesLoadedAt = ref(0)
  const hasFailed = ref(false)
  function setPrices(latestProducts: readonly MarketProduct[]) {
    latestByKey.value = new Map(latestProducts.map(product => [product.key, product]))
    pricesLoadedAt.value = getServerTime()
    hasFailed.value = false
  }

  const list = usePagedList(
    async (page, limit) => {
      const products = await fetchPage(page, limit)
      return { list: products, extra: page === 1 ? products : undefined }
    },
    { key: ({ key }) => key },
  )
  watch(
    () => list.extra,
    firstProducts => {
      if (firstProducts) setPrices(firstProducts)
    },
  )

  async function reloadPrices() {
    const count = list.items.length
    if (!count) return
    const limit = Math.min(MAX_PAGE_SIZE, count)
    const pages = Array.from({ length: Math.ceil(count / limit) }, (_, index) => index + 1)
    try {
      const products = await Promise.all(pages.map(page => fetchPage(page, limit)))
      setPrices(products.flat())
    } catch {
      hasFailed.value = true
    }
  }
  usePolling(reloadPrices)

  return reactive({
    list,
    /** The loaded rows, with their latest prices. */
    products: computed(() => list.items.map(product => latestByKey.value.get(product.key) ?? product)),
    outdatedSince: useOutdatedSince(
      () => pricesLoadedAt.value,
      () => hasFailed.value,
    ),
    /** The prices couldn't be reloaded. */
    failure: hasFailed,
  })
}
