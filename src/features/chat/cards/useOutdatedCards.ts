import { shallowRef } from 'vue'
import type { SupplyCard } from '@/domain/cards/card'
import { fetchCard } from '@/domain/cards/fetchCard'
import { useAppEvent } from '@/platform/events'
import type { Room } from '../room'
import { getLoadedMessages } from '../timeline/timeline'
import { HISTORY_PAGE_SIZE } from '../useHistory'

/**
 * Cards may change while the socket is disconnected, or in a frame that is too long to read. `useHistory` then loads
 * the newest page again. Older cards are reloaded when they become visible: each asks `getReloadIfOutdated`.
 */
export function useOutdatedCards(room: Room) {
  /** Ids of the messages with these older cards. */
  const outdatedIds = shallowRef(new Set<string>())

  function markOlderCards() {
    if (room.chat.kind !== 'group') return
    const olderMessages = getLoadedMessages(room.timeline).slice(0, -HISTORY_PAGE_SIZE)
    const olderCards = olderMessages.filter(({ kind }) => kind === 'supplyCard')
    outdatedIds.value = new Set(olderCards.map(({ id }) => String(id)))
  }
  useAppEvent('socket_open', markOlderCards)
  useAppEvent('frame_skipped', markOlderCards)

  /** Returns a function that reloads the card, or nothing if the card is up to date. */
  function getReloadIfOutdated(card: SupplyCard) {
    const messageId = String(card.logId)
    // Closed and expired cards can't change any more.
    if (!room.visible || !outdatedIds.value.has(messageId) || card.status !== 'open') return undefined
    return () => {
      const ids = outdatedIds.value
      // `fetchCard` announces the change, which updates the message. After a failure, the card loads when it becomes
      // visible again.
      if (ids.delete(messageId)) fetchCard(card).catch(() => ids.add(messageId))
    }
  }
  return { getReloadIfOutdated }
}
