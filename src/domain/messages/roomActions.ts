import { hasInjectionContext, inject, onScopeDispose, provide, shallowReactive } from 'vue'
import type { InjectionKey } from 'vue'
import type { LocalCopy, TimelineEntry } from './message'
import type { Sender } from './sender'

/**
 * Actions on messages, which rows and cards can call at any depth. New actions are declared beside their
 * implementation:
 *
 *   declare module '@/domain/messages/roomActions' { interface RoomActions { answer: (message: Message) => void } }
 */
export interface RoomActions {
  /** Opens the sender's profile. */
  openProfile: (sender: Sender) => void
  /** Mentions the sender, after a long press on the avatar. */
  mentionUser: (sender: Sender) => void
  /** Opens the menu beside the message's element, after a long press. */
  openMenu: (message: TimelineEntry, element: HTMLElement) => void
  playVideo: (url: string) => void
  /** Whether the user may decide the request that this system message reports, and nobody has done so yet. */
  isJoinRequestOpen: (message: TimelineEntry) => boolean
  /** Opens the requests to join the group. */
  openJoinRequests: () => unknown
  /**
   * Whether a message may change its height now. The list shows its end, where only the older messages above would
   * move.
   */
  mayResize: () => boolean
  /** Sends an undelivered message again. */
  resend: (copy: LocalCopy) => void
}

/** Call these with `?.()`: an action may be missing in some rooms, and messages are also shown outside of rooms. */
export type AvailableActions = Partial<RoomActions>

const key: InjectionKey<AvailableActions> = Symbol('room actions')

export const useRoomActions = (): AvailableActions => (hasInjectionContext() ? inject(key, {}) : {})

/** Provides the actions to everything in a room. */
export function provideRoomActions() {
  const actions = shallowReactive<AvailableActions>({})
  provide(key, actions)
  return actions
}

/** Adds actions to a room until the component or scope is disposed. */
export function addRoomActions(actions: AvailableActions, newActions: AvailableActions) {
  Object.assign(actions, newActions)
  onScopeDispose(() => {
    for (const name of Object.keys(newActions) as (keyof RoomActions)[]) {
      if (actions[name] === newActions[name]) delete actions[name] // otherwise another component has replaced it
    }
  })
}
