import { computed, reactive } from 'vue'
import { getUserComputeBeans } from '@/api/beans'
import { getMarketProductCandles, getMarketProductDetail, getMarketProductQuotes } from '@/api/market'
import type { CandleRange } from '@/api/market'
import { isRecord, recordOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { readFigure } from '@/domain/market/figures'
import { readProduct } from '@/domain/market/product'
import { sayWhy } from '@/domain/market/useMarketTask'
import { onPageShow } from '@/platform/pages'
import { usePart } from '@/screen/usePart'
import { useReloadOnReturn } from '@/screen/useReloadOnReturn'
import { useAppStore } from '@/session/store'
import { useCandles } from '../useCandles'
import { useFresh } from '../useFresh'
import { useKept } from '../useKept'
import { readSuppliers } from './supplier'

/** What the page before has shown stands until something newer comes. */
const readDetail = (known: Fields, row: Fields) => ({
  ...readProduct({
    ...known,
    ...row,
    name: row.name || known.name,
    price: row.latest_price ?? known.price,
    delta: readFigure(row.change_24h) ?? known.delta,
    rate: readFigure(row.change_pct_24h) ?? known.rate,
  }),
  category: String(row.category_name || known.categoryName || row.category_code || known.categoryCode || known.category || '').trim(),
  heat: String(row.market_heat_label || recordOf(row, 'market_heat').label || (row.market_heat_score ?? (known.heat || '--'))),
})

/** A product's price, its run, and who offers it. */
export function useProduct(known: Readonly<Partial<Record<string, string>>>) {
  const code = known.code || known.id || ''
  const store = useAppStore()

  const detail = useKept(() => code, async () => {
    const { data } = await getMarketProductDetail(code)
    return isRecord(data) ? data as Fields : {}
  })
  const suppliers = useKept(() => code, async () => readSuppliers((await getMarketProductQuotes(code)).data?.list))
  const candles = useCandles(() => code, getMarketProductCandles)
  const product = computed(() => readDetail({ ...known, code }, detail.data ?? {}))

  async function load({ quiet = false } = {}) {
    const how = quiet ? 'refresh' : 'load'
    const [failure] = await Promise.all([detail[how](), suppliers[how](), candles.load({ quiet: true })])
    if (failure && !quiet) void sayWhy(failure, '详情获取失败')
  }
  function chooseRange(range: CandleRange) {
    candles.range = range
    void candles.load()
  }

  /** Visitors are asked to sign in; who isn't allowed to quote doesn't see how. */
  const right = usePart(async () => recordOf(await getUserComputeBeans(), 'data').can_quote === true, () => right.put(false))
  const mayQuote = computed(() => !store.isLogin || right.data !== false)
  onPageShow(() => store.isLogin ? void right.load() : right.clear())

  void load()
  useFresh(() => load({ quiet: true }))
  useReloadOnReturn(load, () => detail.problem)

  return reactive({ product, detail, suppliers, candles, chooseRange, mayQuote })
}
