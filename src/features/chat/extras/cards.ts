import { computed } from 'vue'
import IconPencil from '~icons/ph/pencil-simple'
import IconClose from '~icons/ph/x'
import { actionWords, getCardActions } from '@/domain/cards/actions'
import type { CardAction } from '@/domain/cards/actions'
import type { SupplyCard } from '@/domain/cards/card'
import { readUpdate } from '@/domain/cards/card'
import { revisionOf } from '@/domain/cards/layers'
import type { Message } from '@/domain/messages/message'
import { useAppEvent } from '@/platform/events'
import type { Action } from '@/ui/action'
import CardDeskPlace from '../cards/CardDeskPlace.vue'
import { provideDesk, viewerIn } from '../cards/desk'
import { defineExtra } from '../extra'
import { updateMessage } from '../timeline/timeline'

declare module '@/domain/messages/roomActions' {
  interface RoomActions {
    openCard: (card: SupplyCard) => void
    /** What the person can do with a card, in the order of its buttons. */
    actionsFor: (card: SupplyCard) => Action[]
  }
}

const icons = { close: IconClose, edit: IconPencil } as Partial<Record<CardAction, Action['icon']>>

/** Supply cards among the messages: they change in their place, and can be opened, answered, changed and copied. */
export default defineExtra({
  in: ['group', 'private', 'service', 'customer'],
  views: { overPage: CardDeskPlace },

  setup({ room, offer }) {
    const desk = provideDesk()
    const viewer = computed(() => viewerIn(room))
    const isForOthers = (action: CardAction) => action === 'quote' || action === 'contact' || action === 'look'

    offer({
      openCard: (card) => { desk.value = { action: 'look', card } },
      actionsFor: card => getCardActions(card, viewer.value).map(action => ({
        label: action === 'look' && card.kind === 'inquiry' ? '查看报价' : actionWords[action],
        icon: icons[action],
        kind: isForOthers(action) ? 'accent' : undefined,
        run: () => { desk.value = { action, card } },
      })),
    })

    useAppEvent('supply_card_v2_update', (data) => {
      const update = readUpdate(data)
      if (!update || room.chat.kind !== 'group' || String(update.group_id) !== String(room.chat.group_id)) return
      const revision = revisionOf(update)
      room.timeline = updateMessage(room.timeline, update.log_id, (message) => {
        const { kind, data: card } = message as Message<'liveCard'>
        return kind === 'liveCard' && revision > message.revision ? { data: { ...card, ...update }, revision } : undefined
      })
    })
  },
})
