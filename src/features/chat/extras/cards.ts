import { computed, onScopeDispose, shallowRef } from 'vue'
import IconPencil from '~icons/ph/pencil-simple'
import IconClose from '~icons/ph/x'
import type { Fields } from '@/api/parameters'
import { readSupplyCard } from '@/api/supply'
import type { SupplyCardPayload } from '@/api/supply'
import { actionLabels, getCardActions } from '@/domain/cards/actions'
import type { CardAction } from '@/domain/cards/actions'
import { readCard, readCardUpdate } from '@/domain/cards/card'
import type { SupplyCard } from '@/domain/cards/card'
import { fetchCard } from '@/domain/cards/fetchCard'
import { takesQuotes } from '@/domain/cards/kinds'
import type { TimelineEntry, Message } from '@/domain/messages/message'
import { useAppEvent } from '@/platform/events'
import type { Action } from '@/ui/action'
import { CardSheetsView, provideCardSheets, getViewer } from '../cards/useCardSheets'
import { defineExtra } from '../extra'
import { getLoadedMessages, updateMessage } from '../timeline/timeline'
import type { Timeline } from '../timeline/timeline'
import { HISTORY_PAGE_SIZE } from '../useHistory'

declare module '@/domain/messages/roomActions' {
  interface RoomActions {
    openCard: (card: SupplyCard) => void
    /**
     * The actions that the user may take on a card, in the order of its buttons. `isOver`: the card is closed or
     * expired.
     */
    getCardButtons: (card: SupplyCard, isOver: boolean) => Action[]
    /** If the socket may have missed a change of this card, returns a function that reloads it. */
    getReloadIfOutdated: (card: SupplyCard) => (() => void) | undefined
  }
}

const icons = { close: IconClose, edit: IconPencil } as Partial<Record<CardAction, Action['icon']>>

function getActionLabel(action: CardAction, { kind, quoteCount }: SupplyCard) {
  if (action !== 'look' || !takesQuotes(kind)) return actionLabels[action]
  return quoteCount ? `查看报价（${quoteCount}）` : '查看报价'
}

/** Ignores a state that isn't newer than the message's own. */
const updateCardMessage = (timeline: Timeline, update: SupplyCardPayload) =>
  updateMessage(timeline, update.log_id, message => {
    const { kind, data: card } = message as Message<'supplyCard'>
    const { entry_revision: revision = 0 } = update
    return kind === 'supplyCard' && revision > message.revision
      ? { data: { ...readSupplyCard(card), ...update }, revision }
      : undefined
  })

/**
 * Milliseconds between two updates of the timeline. In a busy group 20 cards change each second, and every update looks
 * at all messages.
 */
const UPDATE_INTERVAL = 250

/** Supply cards in the chat: keeps them up to date, and opens the sheets to quote on them, edit and copy them. */
export default defineExtra({
  in: ['group', 'private', 'service', 'customer'],
  views: { overPage: CardSheetsView },

  setup({ room, addActions }) {
    const cardSheets = provideCardSheets()
    const viewer = computed(() => getViewer(room))
    const isHighlighted = (action: CardAction) => action === 'quote' || action === 'contact' || action === 'look'

    /**
     * Ids of older messages whose cards may have changed while the socket was disconnected, or in a frame that was too
     * long to read. Each card is reloaded when it becomes visible.
     */
    const outdatedIds = shallowRef(new Set<string>())
    for (const event of ['socket_open', 'frame_skipped'] as const)
      useAppEvent(event, () => {
        if (room.chat.kind !== 'group') return
        // `useHistory` loads the newest page again, with its cards.
        const olderMessages = getLoadedMessages(room.timeline).slice(0, -HISTORY_PAGE_SIZE)
        outdatedIds.value = new Set(
          olderMessages.filter(({ kind }) => kind === 'supplyCard').map(({ id }) => String(id)),
        )
      })

    addActions({
      getReloadIfOutdated(card) {
        const messageId = String(card.logId)
        // Closed and expired cards can't change any more.
        if (!room.visible || !outdatedIds.value.has(messageId) || card.status !== 'open') return undefined
        return () => {
          const ids = outdatedIds.value
          // `fetchCard` announces the change, which updates the message. After a failure, the card loads when it
          // becomes visible again.
          if (ids.delete(messageId)) fetchCard(card).catch(() => ids.add(messageId))
        }
      },
      openCard: card => cardSheets.runCommand({ action: 'look', card }),
      getCardButtons: (card, isOver) =>
        getCardActions(card, viewer.value, isOver).map(action => ({
          label: getActionLabel(action, card),
          icon: icons[action],
          kind: isHighlighted(action) ? 'accent' : undefined,
          busy: cardSheets.isRunning(action, card),
          run: () => cardSheets.runCommand({ action, card }),
        })),
    })

    /** Changed cards that the timeline doesn't have yet, in the order of their arrival. */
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
      if (!update || room.chat.kind !== 'group' || String(update.group_id) !== String(room.chat.group_id)) return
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
      if (card)
        // Nothing else in a legacy card changes.
        room.timeline = updateMessage(room.timeline, message.id, { data: card.payload, revision: card.quoteCount })
    })
  },
})
