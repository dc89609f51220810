import { h, nextTick, shallowRef } from 'vue'
import type { CardAction, Viewer } from '@/domain/cards/actions'
import type { SupplyCard } from '@/domain/cards/card'
import type { CardKind } from '@/domain/cards/kinds'
import { useSheet } from '@/ui/laterParts'
import type { Room } from '../room'
import { shareInRoom } from '../shareInRoom'

/** An action on a card, or on a new one. */
export type CardRequest =
  | { action: CardAction, card: SupplyCard }
  | { action: 'publish', kind: CardKind }

/** The sheets for cards. Their code loads when the room is idle, or with the first action. */
function createDesk() {
  const { view, isThere } = useSheet(() => import('./CardDesk.vue'))
  const sheets = shallowRef<{ perform: (request: CardRequest) => unknown }>()
  /** The running action, for the button's loading state. */
  const runningRequest = shallowRef<CardRequest>()
  return {
    async perform(request: CardRequest) {
      runningRequest.value = request
      try {
        if (!await isThere()) return
        await nextTick()
        await sheets.value?.perform(request)
      } finally {
        if (runningRequest.value === request) runningRequest.value = undefined
      }
    },
    isBusyWith(action: CardAction, card: SupplyCard) {
      const request = runningRequest.value
      return request?.action === action && 'card' in request && (request.card === card || (card.key !== '' && request.card.key === card.key))
    },
    /** Renders the sheets. */
    render: () => view.value && h(view.value, { ref: sheets }),
  }
}

export const [provideDesk, useDesk] = shareInRoom(createDesk)
export const DeskPlace = () => useDesk().render()

export const viewerIn = ({ me, removal, chat }: Room): Viewer => ({ id: me.id, isRemoved: removal !== '', isPrivate: chat.kind !== 'group' })
