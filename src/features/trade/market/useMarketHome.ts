import { computed, ref, shallowRef, watch } from 'vue'
import { getProductList, getRecommendProductList, getTradeCategories, getWantList } from '@/api/trade'
import type { TradeListing } from '@/api/trade'
import { toast } from '@/platform/feedback'
import { onPageShow } from '@/platform/pages'
import { changeById, useChanges } from '@/screen/changes'
import type { RecordKind } from '@/screen/changes'
import { explainFailure, toProblem } from '@/screen/problem'
import type { Problem } from '@/screen/problem'
import { usePart } from '@/screen/usePart'
import { useReloadOnReturn } from '@/screen/useReloadOnReturn'

/** The operators' choice, in the place of a category. */
export const RECOMMENDED = 0

/** What the market's front page shows, each part as soon as it is there. */
export function useMarketHome() {
  const failure = shallowRef<Problem>()
  const fail = async (error: unknown) => { failure.value = await toProblem(error) }

  function useListings(record: RecordKind & ('tradeGoods' | 'tradeWish'), ask: () => Promise<{ data: { list: TradeListing[] } }>, onFailure = fail) {
    const part = usePart(async () => {
      const upToDate = changes.begin()
      return upToDate((await ask()).data.list)
    }, onFailure)
    const changes = useChanges<TradeListing>({ [record]: changeById('id') }, (change) => { if (part.data) part.data = change(part.data) })
    return part
  }

  const recommended = useListings('tradeGoods', () => getRecommendProductList({ page: 1, limit: 6 }))
  const hotGoods = useListings('tradeGoods', () => getProductList({ order: 'see_desc', page: 1, limit: 6 }))
  const hotWishes = useListings('tradeWish', () => getWantList({ order: 'see_desc', page: 1, limit: 6 }))

  const top = usePart(async () => (await getTradeCategories()).data)
  const categories = computed(() => [{ value: RECOMMENDED, label: '推荐' }, ...(top.data ?? []).map(({ id, category }) => ({ value: id, label: category }))])
  const category = ref(RECOMMENDED)
  const ofCategory = useListings('tradeGoods', () => getProductList({ category_id: category.value, page: 1, limit: 4 }), async error => toast(await explainFailure(error)))
  watch(category, (now) => {
    ofCategory.clear()
    if (now !== RECOMMENDED) void ofCategory.load()
  })

  async function load() {
    if (!top.data) void top.load()
    if (category.value !== RECOMMENDED) ofCategory.retry()
    await Promise.all([recommended, hotGoods, hotWishes].map(part => part.load()))
  }
  const nothing = computed(() => [recommended, hotGoods, hotWishes].every(({ data, waiting }) => !data && !waiting) ? failure.value : undefined)
  onPageShow(load)
  useReloadOnReturn(load, () => nothing.value)

  return { recommended, hotGoods, hotWishes, categories, category, ofCategory, nothing, load }
}
