import { h, nextTick, shallowRef } from 'vue'
import type { CardAction, Viewer } from '@/domain/cards/actions'
import type { SupplyCard } from '@/domain/cards/card'
import type { CardKind } from '@/domain/cards/kinds'
import { useSheet } from '@/ui/laterParts'
import type { Room } from '../room'
import { shareInRoom } from '../shareInRoom'

/** An action on a card, or on a new one. */
export type Wish =
  | { action: CardAction, card: SupplyCard }
  | { action: 'publish', kind: CardKind }

/** The sheets for cards. Their code loads when the room is idle, or with the first action. */
function createDesk() {
  const { view, isThere } = useSheet(() => import('./CardDesk.vue'))
  const sheets = shallowRef<{ fulfil: (wish: Wish) => unknown }>()
  /** The running action, for the button's loading state. */
  const underWay = shallowRef<Wish>()
  return {
    async fulfil(wish: Wish) {
      underWay.value = wish
      try {
        if (!await isThere()) return
        await nextTick()
        await sheets.value?.fulfil(wish)
      } finally {
        if (underWay.value === wish) underWay.value = undefined
      }
    },
    isBusyWith(action: CardAction, card: SupplyCard) {
      const wish = underWay.value
      return wish?.action === action && 'card' in wish && (wish.card === card || (card.key !== '' && wish.card.key === card.key))
    },
    /** Renders the sheets. */
    draw: () => view.value && h(view.value, { ref: sheets }),
  }
}

export const [provideDesk, useDesk] = shareInRoom(createDesk)
export const DeskPlace = () => useDesk().draw()

export const viewerIn = ({ me, removal, chat }: Room): Viewer => ({ id: me.id, isRemoved: removal !== '', isPrivate: chat.kind !== 'group' })
