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
import { heldMessages, updateMessage } from '../timeline/timeline'

declare module '@/domain/messages/roomActions' {
  interface RoomActions {
    openCard: (card: SupplyCard) => void
    /** What the person can do with a card, in the order of its buttons. */
    actionsFor: (card: SupplyCard) => Action[]
    /** For a card in sight. Answers how to ask for what has become of it, if nobody may have told. */
    missedChanges: (card: SupplyCard) => (() => void) | undefined
  }
}

const icons = { close: IconClose, edit: IconPencil } as Partial<Record<CardAction, Action['icon']>>

/** So many messages come anew when the line is back, cards with their changes. */
const ANEW = 20

/** Supply cards among the messages: they change in their place, and can be opened, answered, changed and copied. */
export default defineExtra({
  in: ['group', 'private', 'service', 'customer'],
  views: { overPage: DeskPlace },

  setup({ room, offer }) {
    const desk = provideDesk()
    const viewer = computed(() => viewerIn(room))
    const isForOthers = (action: CardAction) => action === 'quote' || action === 'contact' || action === 'look'

    /** Cards further up, whose changes nobody told while the line was broken. Each is asked for when somebody sees it. */
    const doubtful = shallowRef(new Set<string>())
    for (const event of ['socket_open', 'frame_skipped'] as const) useAppEvent(event, () => {
      if (room.chat.kind !== 'group') return
      doubtful.value = new Set(heldMessages(room.timeline).slice(0, -ANEW).flatMap(({ kind, id }) => kind === 'liveCard' ? String(id) : []))
    })

    offer({
      missedChanges(card) {
        const id = String(card.logId)
        if (!room.visible || !doubtful.value.has(id) || card.status !== 'open') return undefined
        return () => {
          if (doubtful.value.delete(id)) fetchCard(card).catch(() => {}) // what is new is announced like any other change
        }
      },
      openCard: card => desk.fulfil({ action: 'look', card }),
      actionsFor: card => getCardActions(card, viewer.value).map(action => ({
        label: action === 'look' && takesQuotes(card.kind) ? `查看报价${card.quoteCount ? `（${card.quoteCount}）` : ''}` : actionWords[action],
        icon: icons[action],
        kind: isForOthers(action) ? 'accent' : undefined,
        busy: desk.isBusyWith(action, card),
        run: () => desk.fulfil({ action, card }),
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

    // Of an older card only its owner hears, and only that there is one more offer.
    useAppEvent('supply_quote_count', async ({ post_id: id }) => {
      const message = heldMessages(room.timeline).findLast(({ kind, data }) => id && kind === 'supplyCard' && String(readCard(data as Fields).cardId) === String(id)) as Message<'supplyCard'> | undefined
      const card = message && await fetchCard(readCard(message.data)).catch(() => undefined)
      if (card) room.timeline = updateMessage(room.timeline, message.id, { data: card.payload, revision: card.quoteCount })
    })
  },
})
