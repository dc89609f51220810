import { computed, reactive, ref, shallowRef, watch } from 'vue'
import type { CandleRange, MarketCandleChart } from '@/api/market'
import { readCandles } from '@/domain/market/candles'
import type { Candle } from '@/domain/market/candles'
import { answerFailure } from '@/screen/answerFailure'
import { useKept } from './useKept'

interface Shown {
  whose: string
  range: CandleRange
  points: readonly Candle[]
}

/** The candles of whatever `whose` names. Those of the former range stay, as `isFormer`, until the new ones are there. */
export function useCandles(whose: () => string, ask: (whose: string, range: CandleRange) => Promise<{ data: MarketCandleChart }>) {
  const range = ref<CandleRange>('日线')
  const kept = useKept(() => `${whose()} ${range.value}`, async (): Promise<Shown> => {
    const [its, wanted] = [whose(), range.value]
    return { whose: its, range: wanted, points: readCandles((await ask(its, wanted)).data) }
  })

  const last = shallowRef<Shown>()
  watch(() => kept.data, (now) => { if (now) last.value = now }, { flush: 'sync' })
  const shown = computed(() => kept.data ?? (last.value?.whose === whose() ? last.value : undefined))

  /** `quiet` for what nobody has asked for. */
  async function load({ quiet = false } = {}) {
    const failure = await (quiet ? kept.refresh() : kept.load())
    if (!failure) return
    if (!quiet) void answerFailure(failure, '行情数据加载失败，请稍后重试')
    // The tab that is marked says what the candles are.
    if (shown.value) range.value = shown.value.range
  }

  return reactive({ range, shown, isFormer: computed(() => !kept.data), load, problem: computed(() => kept.problem), late: computed(() => kept.late) })
}

export type Candles = ReturnType<typeof useCandles>
