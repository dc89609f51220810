import { shallowRef } from 'vue'
import { useAppEvent } from '@/platform/events'
import { readUpdate, updateCard } from './card'
import type { SupplyCard } from './card'

/** For a card that somebody looks at or works with: it changes as soon as the server tells, and never back. */
export function useFollowedCard() {
  const card = shallowRef<SupplyCard>()
  useAppEvent('supply_card_v2_update', (data) => {
    const update = readUpdate(data)
    if (card.value && update) card.value = updateCard(card.value, update)
  })
  return card
}
