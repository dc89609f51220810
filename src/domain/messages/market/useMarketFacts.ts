import { computed, shallowReactive, watch } from 'vue'
import type { MarketCardFacts } from '@/domain/trade/MarketCard.vue'
import { useAppEvent } from '@/platform/events'
import { onPageShow } from '@/platform/pages'
import { getErrorMessage } from '@/session/errors'

type Facts = Partial<MarketCardFacts>

/** Milliseconds that a response is shared by all cards of the same product. */
const FRESH = 5 * 60_000

const known = shallowReactive(new Map<string, Facts>())
const asked = new Map<string, number>()

/**
 * Call this when a page has changed the data, or is about to load newer data. Earlier and pending responses are then
 * ignored.
 */
export function renew(key: string, news?: Facts) {
  if (news) known.set(key, { ...known.get(key), ...news })
  asked.delete(key)
}

async function learn(key: string, fetch: () => Promise<Facts>, otherwise: Facts): Promise<void> {
  const now = Date.now()
  if (now - (asked.get(key) ?? 0) < FRESH) return
  asked.set(key, now)
  try {
    const facts = await fetch()
    if (asked.get(key) !== now) return await learn(key, fetch, otherwise)
    known.set(key, facts)
  } catch (error) {
    asked.delete(key) // the next card sends a new request
    const isGone = /下架|不存在|已删除/.test(getErrorMessage(error, ''))
    if (isGone) known.set(key, { priceUnknown: true, ...known.get(key), over: '已下架' })
    else if (!known.has(key)) known.set(key, { priceUnknown: true, ...otherwise })
  }
}

/** The facts that have loaded so far. */
export const getKnownFacts = (key: string): Facts => known.get(key) ?? {}

/**
 * Loads a product's current facts for a card in a chat. `otherwise` is used when the request fails. An empty `key`
 * sends no request.
 */
export function useMarketFacts(key: () => string, fetch: () => Promise<Facts>, otherwise: Facts = {}) {
  const ask = () => { if (key()) void learn(key(), fetch, otherwise) }
  watch(key, ask)
  onPageShow(ask)
  useAppEvent('socket_open', ask)
  return computed<Facts>(() => known.get(key()) ?? { priceUnknown: key() !== '' })
}
