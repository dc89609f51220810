import { inject, provide } from 'vue'
import type { InjectionKey } from 'vue'
import type { Draft } from '@/domain/messages/draft'
import type { TimelineEntry } from '@/domain/messages/message'
import type { AvailableActions } from '@/domain/messages/roomActions'
import type { Composer } from './composer/composer'
import type { MenuEntry } from './extra'
import type { Room } from './room'

/** What a room provides to its components. */
export interface RoomContext {
  readonly room: Room
  readonly composer: Composer
  /** Whether the user may write here now. If not, a toast says why. */
  readonly mayWrite: () => boolean
  /** Shows the message at once. Returns whether the socket has taken it. */
  readonly send: (draft: Draft) => boolean
  readonly withdraw: (message: TimelineEntry) => unknown
  /** Opens the phone's file picker. */
  readonly pickPictures: () => Promise<unknown>
  readonly pickVideo: () => Promise<unknown>
  /** Entries for the menu of a message. */
  readonly menu: readonly MenuEntry[]
  readonly actions: AvailableActions
  /** Adds to `actions` until the caller's scope ends. */
  readonly addActions: (actions: AvailableActions) => void
}

const key: InjectionKey<RoomContext> = Symbol('room')

export const provideRoom = (context: RoomContext) => provide(key, context)

export function useRoom() {
  const context = inject(key)
  if (!context) throw new Error('useRoom needs a component inside of a chat room')
  return context
}
