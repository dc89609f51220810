import { shallowRef } from 'vue'
import type { Ref } from 'vue'
import { useAppEvent } from '@/platform/events'
import { readUpdate, updateCard } from './card'
import type { SupplyCard } from './card'
import { fetchCard } from './server'

/** For a card that somebody looks at or works with: it changes as soon as the server tells, and never back. */
export function useFollowedCard(isOpen: Readonly<Ref<boolean>>) {
  const card = shallowRef<SupplyCard>()
  useAppEvent('supply_card_v2_update', (data) => {
    const update = readUpdate(data)
    if (card.value && update) card.value = updateCard(card.value, update)
  })
  // While the line was broken nobody told. What is new is announced like any other change.
  useAppEvent('socket_open', () => { if (isOpen.value && card.value) fetchCard(card.value).catch(() => {}) })
  return card
}
