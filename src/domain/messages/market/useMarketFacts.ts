import { computed, shallowReactive, watch } from 'vue'
import { isOffSaleError } from '@/domain/refusals'
import type { MarketCardContent } from '@/domain/trade/MarketCard.vue'
import { useAppEvent } from '@/platform/events'
import { onPageShow } from '@/platform/pages'
import { useBackgroundLoad } from '@/screen/useBackgroundLoad'

/** What a card shows about a product or listing. */
type Facts = Partial<MarketCardContent>

/** Milliseconds during which all cards of the same product share one reply. */
const CACHE_TTL = 5 * 60_000

const cache = shallowReactive(new Map<string, Facts>())
/** When the newest request for a key was sent, in milliseconds. */
const requestTimes = new Map<string, number>()

/**
 * Call this when a page has changed the data, or is about to load newer data. Cards show `changes` at once. When they
 * load next, they send a new request instead of sharing the earlier reply. A pending reply is ignored.
 */
export function invalidateFacts(key: string, changes?: Facts) {
  if (changes) cache.set(key, { ...cache.get(key), ...changes })
  requestTimes.delete(key)
}

async function loadFacts(key: string, fetch: () => Promise<Facts>, fallback: Facts): Promise<void> {
  const now = Date.now()
  if (now - (requestTimes.get(key) ?? 0) < CACHE_TTL) return
  requestTimes.set(key, now)
  try {
    const facts = await fetch()
    if (requestTimes.get(key) !== now) return await loadFacts(key, fetch, fallback) // invalidated during the request
    cache.set(key, facts)
  } catch (error) {
    requestTimes.delete(key) // the next card sends a new request
    if (isOffSaleError(error)) {
      cache.set(key, { isPriceUnknown: true, ...cache.get(key), offlineReason: '已下架' })
      return
    }
    if (!cache.has(key)) cache.set(key, { isPriceUnknown: true, ...fallback })
    throw error
  }
}

/** The facts that have loaded so far. */
export const getLoadedFacts = (key: string): Facts => cache.get(key) ?? {}

/**
 * Loads a product's current facts for a card in a chat. Until they have loaded, the price counts as unknown. `fallback`
 * is used when the request fails. An empty `key` sends no request.
 */
export function useMarketFacts(key: () => string, fetch: () => Promise<Facts>, fallback: Facts = {}) {
  const load = useBackgroundLoad(async () => {
    if (key()) await loadFacts(key(), fetch, fallback)
  })
  watch(key, load)
  onPageShow(load)
  useAppEvent('socket_open', load)
  // Without a key nothing loads, and the card keeps its own price.
  return computed<Facts>(() => cache.get(key()) ?? { isPriceUnknown: key() !== '' })
}
