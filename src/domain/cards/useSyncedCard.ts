import { shallowRef } from 'vue'
import type { Ref } from 'vue'
import { useAppEvent } from '@/platform/events'
import { readCardUpdate, updateCard } from './card'
import type { SupplyCard } from './card'
import { fetchCard } from './fetchCard'

/**
 * Keeps an open card up to date with the server's events. Older revisions are ignored. The caller sets the returned
 * card when it opens.
 */
export function useSyncedCard(isOpen: Readonly<Ref<boolean>>) {
  const card = shallowRef<SupplyCard>()
  useAppEvent('supply_card_v2_update', data => {
    const update = readCardUpdate(data)
    if (card.value && update) card.value = updateCard(card.value, update)
  })
  // Events are lost while the socket is disconnected. `fetchCard` announces a newer card with the event above.
  useAppEvent('socket_open', () => {
    if (isOpen.value && card.value) fetchCard(card.value).catch(() => {})
  })
  return card
}
