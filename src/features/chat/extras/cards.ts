import { computed } from 'vue'
import IconPencil from '~icons/ph/pencil-simple'
import IconClose from '~icons/ph/x'
import { actionLabels, getCardActions } from '@/domain/cards/actions'
import type { CardAction } from '@/domain/cards/actions'
import type { SupplyCard } from '@/domain/cards/card'
import { takesQuotes } from '@/domain/cards/kinds'
import type { Action } from '@/ui/action'
import { CardSheetsView, provideCardSheets, getViewer } from '../cards/useCardSheets'
import { useCardUpdates } from '../cards/useCardUpdates'
import { useOutdatedCards } from '../cards/useOutdatedCards'
import { defineExtra } from '../extra'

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

const isHighlighted = (action: CardAction) => action === 'quote' || action === 'contact' || action === 'look'

function getActionLabel(action: CardAction, { kind, quoteCount }: SupplyCard) {
  if (action !== 'look' || !takesQuotes(kind)) return actionLabels[action]
  return quoteCount ? `查看报价（${quoteCount}）` : '查看报价'
}

/** Supply cards in the chat: keeps them up to date, and opens the sheets to quote on them, edit and copy them. */
export default defineExtra({
  in: ['group', 'private', 'service', 'customer'],
  views: { overPage: CardSheetsView },

  setup({ room, addActions }) {
    const { runCommand, isRunning } = provideCardSheets()
    const viewer = computed(() => getViewer(room))

    const getButton = (action: CardAction, card: SupplyCard): Action => ({
      label: getActionLabel(action, card),
      icon: icons[action],
      kind: isHighlighted(action) ? 'accent' : undefined,
      busy: isRunning(action, card),
      run: () => runCommand({ action, card }),
    })
    addActions({
      openCard: card => runCommand({ action: 'look', card }),
      getCardButtons: (card, isOver) =>
        getCardActions(card, viewer.value, isOver).map(action => getButton(action, card)),
      getReloadIfOutdated: useOutdatedCards(room).getReloadIfOutdated,
    })
    useCardUpdates(room)
  },
})
