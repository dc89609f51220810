import { computed, ref, watch } from 'vue'
import { getProductList, getRecommendProductList, getTradeCategories, getWantList } from '@/api/trade'
import type { TradeListing } from '@/api/trade'
import { onPageShow } from '@/platform/pages'
import { changeEachById } from '@/screen/changes'
import { showError } from '@/screen/showError'
import { useLoad } from '@/screen/useLoad'

/** Stands for the goods that operators recommend, in place of a category's id. */
export const RECOMMENDED = 0

/** The sections of the market's home page. Each shows as soon as it is loaded. */
export function useMarketHome() {
  const useListings = (
    recordType: 'tradeGoods' | 'tradeWish',
    fetchListings: () => Promise<{ data: { list: TradeListing[] } }>,
    onFailure?: typeof showError,
  ) =>
    useLoad(async () => ({ data: (await fetchListings()).data.list }), {
      lazy: true,
      sync: { [recordType]: changeEachById('id') },
      onFailure,
    })

  const recommended = useListings('tradeGoods', () => getRecommendProductList({ page: 1, limit: 6 }))
  const hotGoods = useListings('tradeGoods', () => getProductList({ order: 'see_desc', page: 1, limit: 6 }))
  const hotWishes = useListings('tradeWish', () => getWantList({ order: 'see_desc', page: 1, limit: 6 }))
  const sections = [recommended, hotGoods, hotWishes]

  const topCategories = useLoad(() => getTradeCategories(), { lazy: true })
  const categories = computed(() => [
    { value: RECOMMENDED, label: '推荐' },
    ...(topCategories.data ?? []).map(({ id, category }) => ({ value: id, label: category })),
  ])
  const category = ref(RECOMMENDED)
  const categoryGoods = useListings(
    'tradeGoods',
    () => getProductList({ category_id: category.value, page: 1, limit: 4 }),
    showError,
  )
  watch(category, newCategory => {
    categoryGoods.clear()
    if (newCategory !== RECOMMENDED) void categoryGoods.reload()
  })

  function load() {
    if (!topCategories.data) void topCategories.reload()
    if (category.value !== RECOMMENDED) void categoryGoods.reload({ silent: !categoryGoods.problem })
    for (const section of sections) void section.reload({ silent: true })
  }
  /** Set if no section could be loaded. */
  const loadProblem = computed(() =>
    sections.every(({ problem, loading }) => problem && !loading) ? recommended.problem : undefined,
  )
  onPageShow(load)

  return { recommended, hotGoods, hotWishes, categories, category, categoryGoods, loadProblem, load }
}
