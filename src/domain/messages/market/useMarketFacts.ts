import { computed, shallowReactive, watch } from 'vue'
import type { MarketCardFacts } from '@/domain/trade/MarketCard.vue'
import { useAppEvent } from '@/platform/events'
import { getErrorMessage } from '@/session/errors'

type Facts = Partial<MarketCardFacts>

/** In ms: so long an answer counts for all cards of the same thing. */
const FRESH = 5 * 60_000

const known = shallowReactive(new Map<string, Facts>())
const asked = new Map<string, number>()

async function learn(key: string, fetch: () => Promise<Facts>, otherwise: Facts) {
  if (Date.now() - (asked.get(key) ?? 0) < FRESH) return
  asked.set(key, Date.now())
  try {
    known.set(key, await fetch())
  } catch (error) {
    asked.delete(key) // the next card of it asks again
    const isGone = /下架|不存在|已删除/.test(getErrorMessage(error, ''))
    if (isGone) known.set(key, { priceUnknown: true, ...known.get(key), over: '已下架' })
    else if (!known.has(key)) known.set(key, { priceUnknown: true, ...otherwise })
  }
}

/** What the market says of something in a chat now; `otherwise` is for when it says nothing. `key` is empty for what needn't be asked. */
export function useMarketFacts(key: () => string, fetch: () => Promise<Facts>, otherwise: Facts = {}) {
  const ask = () => { if (key()) void learn(key(), fetch, otherwise) }
  watch(key, ask, { immediate: true })
  useAppEvent('socket_open', ask)
  return computed<Facts>(() => known.get(key()) ?? { priceUnknown: key() !== '' })
}
