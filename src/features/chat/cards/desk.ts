import { h, nextTick, shallowRef } from 'vue'
import type { CardAction, Viewer } from '@/domain/cards/actions'
import type { SupplyCard } from '@/domain/cards/card'
import type { CardKind } from '@/domain/cards/kinds'
import type { Room } from '../room'
import { shareInRoom } from '../shareInRoom'
import { useSheet } from '../useSheet'

/** What somebody wants to do with a card, or with a new one. */
export type Wish =
  | { action: CardAction, card: SupplyCard }
  | { action: 'publish', kind: CardKind }

/** The sheets for cards. They come when the room is quiet, at the latest with the first wish. */
function createDesk() {
  const { view, isThere } = useSheet(() => import('./CardDesk.vue'))
  const sheets = shallowRef<{ fulfil: (wish: Wish) => unknown }>()
  return {
    async fulfil(wish: Wish) {
      if (!await isThere()) return
      await nextTick()
      sheets.value?.fulfil(wish)
    },
    /** Where they stand in the room. */
    draw: () => view.value && h(view.value, { ref: sheets }),
  }
}

export const [provideDesk, useDesk] = shareInRoom(createDesk)
export const DeskPlace = () => useDesk().draw()

export const viewerIn = ({ me, removal, chat }: Room): Viewer => ({ id: me.id, isRemoved: removal !== '', isPrivate: chat.kind !== 'group' })
