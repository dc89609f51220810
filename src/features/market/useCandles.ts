import { computed, reactive, ref } from 'vue'
import type { CandleRange, MarketCandleChart } from '@/api/market'
import { readCandles } from '@/domain/market/candles'
import type { Candle } from '@/domain/market/candles'
import { showError } from '@/screen/showError'
import { useLoadByKey } from './useLoadByKey'

interface LoadedCandles {
  code: string
  range: CandleRange
  points: readonly Candle[]
}

/**
 * The price chart of a product or a category. When the user chooses another range, the candles of the previous one stay
 * visible until the new ones are loaded. `isPrevious` marks them.
 */
export function useCandles(getCode: () => string, fetchCandles: (code: string, range: CandleRange) => Promise<{ data: MarketCandleChart }>) {
  const range = ref<CandleRange>('日线')
  const loaded = useLoadByKey(() => `${getCode()} ${range.value}`, async (): Promise<LoadedCandles> => {
    const [code, loadedRange] = [getCode(), range.value] // both may change while the request runs
    return { code, range: loadedRange, points: readCandles((await fetchCandles(code, loadedRange)).data) }
  })

  const chart = computed<LoadedCandles | undefined>(previous => loaded.data ?? (previous?.code === getCode() ? previous : undefined))

  /** `silent` for reloads that the user hasn't requested. */
  async function load({ silent = false } = {}) {
    const failure = await (silent ? loaded.refresh() : loaded.load())
    if (failure) void showError(failure, '行情数据加载失败，请稍后重试')
    // After a failure, the tabs show the range of the visible candles again.
    if (loaded.problem && chart.value) range.value = chart.value.range
  }

  return reactive({ range, chart, isPrevious: computed(() => !loaded.data), load, problem: computed(() => loaded.problem), outdatedSince: computed(() => loaded.outdatedSince) })
}

export type Candles = ReturnType<typeof useCandles>
