import { computed, shallowRef } from 'vue'
import type { Fields } from '@/api/parameters'
import { readSupplyCard } from '@/api/supply'
import IconPencil from '~icons/ph/pencil-simple'
import IconClose from '~icons/ph/x'
import { actionWords, getCardActions } from '@/domain/cards/actions'
import type { CardAction } from '@/domain/cards/actions'
import type { SupplyCard } from '@/domain/cards/card'
import { readCard, readUpdate } from '@/domain/cards/card'
import { takesQuotes } from '@/domain/cards/kinds'
import { fetchCard } from '@/domain/cards/server'
import type { Message } from '@/domain/messages/message'
import { useAppEvent } from '@/platform/events'
import type { Action } from '@/ui/action'
import { DeskPlace, provideDesk, viewerIn } from '../cards/desk'
import { defineExtra } from '../extra'
import { loadedMessages, updateMessage } from '../timeline/timeline'

declare module '@/domain/messages/roomActions' {
  interface RoomActions {
    openCard: (card: SupplyCard) => void
    /** The actions that the user may take on a card, in the order of its buttons. */
    actionsFor: (card: SupplyCard) => Action[]
    /** For a visible card: returns a function that reloads it if the socket may have missed a change. */
    missedChanges: (card: SupplyCard) => (() => void) | undefined
  }
}

const icons = { close: IconClose, edit: IconPencil } as Partial<Record<CardAction, Action['icon']>>

/** Number of newest messages that a reconnect reloads, including changes of their cards. */
const RELOADED_MESSAGES = 20

/** Supply cards in the chat: live updates, and the sheets to open, quote, edit and copy them. */
export default defineExtra({
  in: ['group', 'private', 'service', 'customer'],
  views: { overPage: DeskPlace },

  setup({ room, offer }) {
    const desk = provideDesk()
    const viewer = computed(() => viewerIn(room))
    const isForOthers = (action: CardAction) => action === 'quote' || action === 'contact' || action === 'look'

    /**
     * Older cards that may have changed while the socket was disconnected. Each is reloaded when it becomes visible.
     */
    const outdatedIds = shallowRef(new Set<string>())
    for (const event of ['socket_open', 'frame_skipped'] as const) useAppEvent(event, () => {
      if (room.chat.kind !== 'group') return
      outdatedIds.value = new Set(loadedMessages(room.timeline).slice(0, -RELOADED_MESSAGES).flatMap(({ kind, id }) => kind === 'liveCard' ? String(id) : []))
    })

    offer({
      missedChanges(card) {
        const id = String(card.logId)
        if (!room.visible || !outdatedIds.value.has(id) || card.status !== 'open') return undefined
        return () => {
          if (outdatedIds.value.delete(id)) fetchCard(card).catch(() => {}) // the response is announced as a change, like any other
        }
      },
      openCard: card => desk.perform({ action: 'look', card }),
      actionsFor: card => getCardActions(card, viewer.value).map(action => ({
        label: action === 'look' && takesQuotes(card.kind) ? `查看报价${card.quoteCount ? `（${card.quoteCount}）` : ''}` : actionWords[action],
        icon: icons[action],
        kind: isForOthers(action) ? 'accent' : undefined,
        busy: desk.isBusyWith(action, card),
        run: () => desk.perform({ action, card }),
      })),
    })

    useAppEvent('supply_card_v2_update', (data) => {
      const update = readUpdate(data)
      if (!update || room.chat.kind !== 'group' || String(update.group_id) !== String(room.chat.group_id)) return
      const { log_id, entry_revision: revision = 0 } = update
      room.timeline = updateMessage(room.timeline, log_id, (message) => {
        const { kind, data: card } = message as Message<'liveCard'>
        return kind === 'liveCard' && revision > message.revision ? { data: { ...readSupplyCard(card), ...update }, revision } : undefined
      })
    })

    // For older cards the server only tells the owner that the number of quotes has grown.
    useAppEvent('supply_quote_count', async ({ post_id: id }) => {
      const message = loadedMessages(room.timeline).findLast(({ kind, data }) => id && kind === 'supplyCard' && String(readCard(data as Fields).cardId) === String(id)) as Message<'supplyCard'> | undefined
      const card = message && await fetchCard(readCard(message.data)).catch(() => undefined)
      if (card) room.timeline = updateMessage(room.timeline, message.id, { data: card.payload, revision: card.quoteCount })
    })
  },
})
