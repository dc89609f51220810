import { computed, reactive, ref } from 'vue'
import type { CandleRange, MarketCandleChart } from '@/api/market'
import { readCandles } from '@/domain/market/candles'
import type { Candle } from '@/domain/market/candles'
import { showError } from '@/screen/showError'
import { useCachedLoad } from './useCachedLoad'

interface LoadedCandles {
  code: string
  range: CandleRange
  candles: readonly Candle[]
}

/**
 * The price chart of a product or a category. When the user chooses another range, the candles of the previous one stay
 * visible until the new ones are loaded. `isPrevious` marks them.
 */
export function useCandles(getCode: () => string, fetchCandles: (code: string, range: CandleRange) => Promise<{ data: MarketCandleChart }>) {
  const range = ref<CandleRange>('日线')
  const loadedCandles = useCachedLoad(() => `${getCode()} ${range.value}`, async (): Promise<LoadedCandles> => {
    const [code, loadedRange] = [getCode(), range.value] // both may change while the request runs
    return { code, range: loadedRange, candles: readCandles((await fetchCandles(code, loadedRange)).data) }
  })

  const chart = computed<LoadedCandles | undefined>(previous => loadedCandles.data ?? (previous?.code === getCode() ? previous : undefined))

  async function load(options?: { silent?: boolean }) {
    const error = await loadedCandles.load(options) // undefined for silent reloads, even if they fail
    if (error) void showError(error, '行情数据加载失败，请稍后重试')
    // After a failure, the tabs show the range of the visible candles again.
    if (loadedCandles.failure && chart.value) range.value = chart.value.range
  }

  return reactive({
    range,
    chart,
    isPrevious: computed(() => !loadedCandles.data),
    load,
    failure: computed(() => loadedCandles.failure),
    outdatedSince: computed(() => loadedCandles.outdatedSince),
  })
}

export type Candles = ReturnType<typeof useCandles>
