import { computed, reactive, ref } from 'vue'
import type { CandleRange, MarketCandleChart } from '@/api/market'
import { readCandles } from '@/domain/market/candles'
import type { Candle } from '@/domain/market/candles'
import { showError } from '@/screen/showError'
import { useLoadByName } from './useLoadByName'

interface Shown {
  code: string
  range: CandleRange
  points: readonly Candle[]
}

/**
 * The price chart of the product or category that `getCode` names. The candles of the former range stay, marked as
 * `isFormer`, until the new ones are loaded.
 */
export function useCandles(getCode: () => string, fetchCandles: (code: string, range: CandleRange) => Promise<{ data: MarketCandleChart }>) {
  const range = ref<CandleRange>('日线')
  const loaded = useLoadByName(() => `${getCode()} ${range.value}`, async (): Promise<Shown> => {
    const [code, wantedRange] = [getCode(), range.value]
    return { code, range: wantedRange, points: readCandles((await fetchCandles(code, wantedRange)).data) }
  })

  const shown = computed<Shown | undefined>(former => loaded.data ?? (former?.code === getCode() ? former : undefined))

  /** `quiet` for reloads that the user hasn't requested. */
  async function load({ quiet = false } = {}) {
    const failure = await (quiet ? loaded.refresh() : loaded.load())
    if (failure) void showError(failure, '行情数据加载失败，请稍后重试')
    // After a failure, the tabs show the range of the visible candles again.
    if (loaded.problem && shown.value) range.value = shown.value.range
  }

  return reactive({ range, shown, isFormer: computed(() => !loaded.data), load, problem: computed(() => loaded.problem), late: computed(() => loaded.late) })
}

export type Candles = ReturnType<typeof useCandles>
