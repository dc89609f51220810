import { h, nextTick, shallowRef } from 'vue'
import type { CardAction, Viewer } from '@/domain/cards/actions'
import type { SupplyCard } from '@/domain/cards/card'
import type { CardKind } from '@/domain/cards/kinds'
import { useLazySheet } from '@/ui/lazyLoading'
import { createInjectionState } from '../createInjectionState'
import type { Room } from '../room'

/** An action on a card, or a new card to be published. */
export type CardCommand = { action: CardAction; card: SupplyCard } | { action: 'publish'; kind: CardKind }

/** Opens the sheets in `CardSheets.vue`. Their code loads when the room is idle, or with the first action. */
function createCardSheets() {
  const { view, ensureLoaded } = useLazySheet(() => import('./CardSheets.vue'))
  const sheets = shallowRef<{ runCommand: (command: CardCommand) => unknown }>()
  const runningCommand = shallowRef<CardCommand>()
  return {
    async runCommand(command: CardCommand) {
      runningCommand.value = command
      try {
        if (!(await ensureLoaded())) return
        await nextTick() // until the sheets are rendered
        await sheets.value?.runCommand(command)
      } finally {
        if (runningCommand.value === command) runningCommand.value = undefined
      }
    },
    /** For the loading state of the action's button. */
    isRunning(action: CardAction, card: SupplyCard) {
      const command = runningCommand.value
      if (command?.action !== action || !('card' in command)) return false
      // A new state of the card is another object with the same key.
      return command.card === card || (card.key !== '' && command.card.key === card.key)
    },
    render: () => view.value && h(view.value, { ref: sheets }),
  }
}

export const [provideCardSheets, useCardSheets] = createInjectionState(createCardSheets)

/** Component that renders the sheets, once they are loaded. */
export const CardSheetsView = () => useCardSheets().render()

export const getViewer = ({ me, removalReason, chat }: Room): Viewer => ({
  id: me.id,
  isRemoved: removalReason !== '',
  isPrivate: chat.kind !== 'group',
})
