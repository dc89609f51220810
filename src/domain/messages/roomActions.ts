import { hasInjectionContext, inject, onScopeDispose, provide, shallowReactive } from 'vue'
import type { InjectionKey } from 'vue'
import type { Copy, Entry } from './message'
import type { Sender } from './sender'

/**
 * What can be done from a message, wherever it is drawn. Rows and cards ask for it by name; nothing has to be handed
 * through what lies between. Whoever offers something new adds it here:
 *
 *   declare module '@/domain/messages/roomActions' { interface RoomActions { answer: (message: Message) => void } }
 */
export interface RoomActions {
  openPerson: (sender: Sender) => void
  /** The person holds their finger on somebody's picture. */
  callPerson: (sender: Sender) => void
  /** The person holds their finger on a message; `at` is the element that shows it. */
  openMenu: (message: Entry, at: HTMLElement) => void
  playVideo: (address: string) => void
  /** Those who want to join the group. */
  openRequests: () => void
  /** For what isn't delivered. */
  sendAgain: (copy: Copy) => void
}

/** Some are there only in some rooms, and a message may be shown outside of any: so ask with `?.()`. */
export type OfferedActions = Partial<RoomActions>

const key: InjectionKey<OfferedActions> = Symbol('what can be done in this room')

export const useRoomActions = (): OfferedActions => hasInjectionContext() ? inject(key, {}) : {}

/** For a room: everything inside it can use and add what can be done. */
export function provideRoomActions() {
  const actions = shallowReactive<OfferedActions>({})
  provide(key, actions)
  return actions
}

/** For as long as the component or scope lives. */
export function offerActions(actions: OfferedActions, offered: OfferedActions) {
  Object.assign(actions, offered)
  onScopeDispose(() => {
    for (const [name, run] of Object.entries(offered)) {
      if (actions[name as keyof RoomActions] === run) delete actions[name as keyof RoomActions]
    }
  })
}
