import { onScopeDispose } from 'vue'
import type { Fields } from '@/api/parameters'
import { readSupplyCard } from '@/api/supply'
import type { SupplyCardPayload } from '@/api/supply'
import { readCard, readCardUpdate } from '@/domain/cards/card'
import { fetchCard } from '@/domain/cards/fetchCard'
import type { Message, TimelineEntry } from '@/domain/messages/message'
import { useAppEvent } from '@/platform/events'
import { isRoomOfGroup } from '../room'
import type { Room } from '../room'
import { getLoadedMessages, updateMessage } from '../timeline/timeline'
import type { Timeline } from '../timeline/timeline'

/** Ignores a state that isn't newer than the message's own. */
const updateCardMessage = (timeline: Timeline, update: SupplyCardPayload) =>
  updateMessage(timeline, update.log_id, message => {
    const { kind, data: card } = message as Message<'supplyCard'>
    const { entry_revision: revision = 0 } = update
    if (kind !== 'supplyCard' || revision <= message.revision) return undefined
    return { data: { ...readSupplyCard(card), ...update }, revision }
  })

/**
 * Milliseconds between two updates of the timeline. In a busy group 20 cards change each second, and every update looks
 * at all messages.
 */
const UPDATE_INTERVAL = 250

/** Applies the changes of cards that arrive as events to the messages. */
export function useCardUpdates(room: Room) {
  /** Changes that the timeline doesn't have yet, in the order of their arrival. */
  let updates: SupplyCardPayload[] = []
  let updateTimer: ReturnType<typeof setTimeout> | undefined

  /** Applies the first change at once, and those that follow soon together. */
  function applyUpdates() {
    const arrived = updates
    updates = []
    updateTimer = arrived.length ? setTimeout(applyUpdates, UPDATE_INTERVAL) : undefined
    if (arrived.length) room.timeline = arrived.reduce(updateCardMessage, room.timeline)
  }
  onScopeDispose(() => clearTimeout(updateTimer))

  useAppEvent('supply_card_v2_update', data => {
    const update = readCardUpdate(data)
    if (!update || !isRoomOfGroup(room, update.group_id)) return
    updates.push(update)
    if (!updateTimer) applyUpdates()
  })

  // A legacy card has a new quote. The event only has the card's id, and only reaches its owner.
  useAppEvent('supply_quote_count', async ({ post_id: id }) => {
    if (!id) return
    const hasCard = ({ kind, data }: TimelineEntry) =>
      kind === 'legacyCard' && String(readCard(data as Fields).cardId) === String(id)
    const message = getLoadedMessages(room.timeline).findLast(hasCard) as Message<'legacyCard'> | undefined
    const card = message && (await fetchCard(readCard(message.data)).catch(() => undefined))
    if (!card) return
    // Nothing else in a legacy card changes, so the number of quotes serves as its revision.
    room.timeline = updateMessage(room.timeline, message.id, { data: card.payload, revision: card.quoteCount })
  })
}
