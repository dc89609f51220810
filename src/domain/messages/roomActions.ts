import { hasInjectionContext, inject, onScopeDispose, provide, shallowReactive } from 'vue'
import type { InjectionKey } from 'vue'
import type { Copy, Entry } from './message'
import type { Sender } from './sender'

/**
 * Actions on messages, which rows and cards can call at any depth. New actions are declared beside their
 * implementation:
 *
 *   declare module '@/domain/messages/roomActions' { interface RoomActions { answer: (message: Message) => void } }
 */
export interface RoomActions {
  openPerson: (sender: Sender) => void
  /** Long press on an avatar. */
  callPerson: (sender: Sender) => void
  /** Long press on a message; `at` is its element. */
  openMenu: (message: Entry, at: HTMLElement) => void
  playVideo: (address: string) => void
  /** Opens the requests to join the group. */
  openRequests: () => void
  /** For undelivered messages. */
  sendAgain: (copy: Copy) => void
}

/** Call these with `?.()`: an action may be missing in some rooms, and messages are also shown outside of rooms. */
export type OfferedActions = Partial<RoomActions>

const key: InjectionKey<OfferedActions> = Symbol('what can be done in this room')

export const useRoomActions = (): OfferedActions => hasInjectionContext() ? inject(key, {}) : {}

/** Provides the actions to everything in a room. */
export function provideRoomActions() {
  const actions = shallowReactive<OfferedActions>({})
  provide(key, actions)
  return actions
}

/** Adds actions until the component or scope is disposed. */
export function offerActions(actions: OfferedActions, offered: OfferedActions) {
  Object.assign(actions, offered)
  onScopeDispose(() => {
    for (const [name, run] of Object.entries(offered)) {
      if (actions[name as keyof RoomActions] === run) delete actions[name as keyof RoomActions]
    }
  })
}
