import { computed, reactive, ref } from 'vue'
import type { CandleInterval, MarketCandleChart } from '@/api/market'
import { readCandles } from '@/domain/market/candles'
import type { Candle } from '@/domain/market/candles'
import { showError } from '@/screen/showError'
import { useCachedLoad } from './useCachedLoad'

interface LoadedCandles {
  code: string
  interval: CandleInterval
  candles: readonly Candle[]
}

/**
 * The price chart of a product or a category. When the user chooses another interval, the candles of the previous one
 * stay visible until the new ones are loaded. `isPrevious` marks them.
 */
export function useCandles(
  getCode: () => string,
  fetchCandles: (code: string, interval: CandleInterval) => Promise<{ data: MarketCandleChart }>,
) {
  const interval = ref<CandleInterval>('日线')
  const loadedCandles = useCachedLoad(
    () => `${getCode()} ${interval.value}`,
    async (): Promise<LoadedCandles> => {
      const [code, loadedInterval] = [getCode(), interval.value] // both may change while the request runs
      return { code, interval: loadedInterval, candles: readCandles((await fetchCandles(code, loadedInterval)).data) }
    },
  )

  const chart = computed<LoadedCandles | undefined>(
    previous => loadedCandles.data ?? (previous?.code === getCode() ? previous : undefined),
  )

  async function load(options?: { silent?: boolean }) {
    const error = await loadedCandles.load(options) // undefined for silent reloads, even if they fail
    if (error) void showError(error, '行情数据加载失败，请稍后重试')
    // After a failure, the tabs show the interval of the visible candles again.
    if (loadedCandles.failure && chart.value) interval.value = chart.value.interval
  }

  return reactive({
    interval,
    chart,
    isPrevious: computed(() => !loadedCandles.data),
    load,
    failure: computed(() => loadedCandles.failure),
    outdatedSince: computed(() => loadedCandles.outdatedSince),
  })
}

export type Candles = ReturnType<typeof useCandles>
