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
  /** Opens the sender's profile. */
  openPerson: (sender: Sender) => void
  /** Mentions the sender, after a long press on the avatar. */
  callPerson: (sender: Sender) => void
  /** Opens the menu beside the message's element, after a long press. */
  openMenu: (message: Entry, element: HTMLElement) => void
  playVideo: (address: string) => void
  /** Opens the requests to join the group. */
  openRequests: () => void
  /** Sends an undelivered message again. */
  sendAgain: (copy: Copy) => void
}

/** Call these with `?.()`: an action may be missing in some rooms, and messages are also shown outside of rooms. */
export type OfferedActions = Partial<RoomActions>

const key: InjectionKey<OfferedActions> = Symbol('room actions')

export const useRoomActions = (): OfferedActions => hasInjectionContext() ? inject(key, {}) : {}

/** Provides the actions to everything in a room. */
export function provideRoomActions() {
  const actions = shallowReactive<OfferedActions>({})
  provide(key, actions)
  return actions
}

/** Adds actions to a room until the component or scope is disposed. */
export function offerActions(actions: OfferedActions, newActions: OfferedActions) {
  Object.assign(actions, newActions)
  onScopeDispose(() => {
    for (const name of Object.keys(newActions) as (keyof RoomActions)[]) {
      if (actions[name] === newActions[name]) delete actions[name] // otherwise another component has replaced it
    }
  })
}
