import { inject, provide } from 'vue'
import type { InjectionKey } from 'vue'
import type { Draft } from '@/domain/messages/draft'
import type { Entry } from '@/domain/messages/message'
import type { OfferedActions } from '@/domain/messages/roomActions'
import type { Composer } from './composer/composer'
import type { MenuEntry } from './extra'
import type { Room } from './room'

/** What a room gives to everything that stands in it. */
export interface RoomContext {
  readonly room: Room
  readonly composer: Composer
  /** Answers whether the person may write here now; if not, they have been told why. */
  readonly mayWrite: () => boolean
  /** Answers whether it went out. It shows in the room at once. */
  readonly send: (draft: Draft) => boolean
  readonly withdraw: (message: Entry) => unknown
  /** The person chooses what to send from the phone. */
  readonly pickPictures: () => Promise<unknown>
  readonly pickVideo: () => Promise<unknown>
  /** What can be done with a message that is held. */
  readonly menu: readonly MenuEntry[]
  readonly actions: OfferedActions
  /** Adds to what messages can ask for, for as long as the caller lives. */
  readonly offer: (actions: OfferedActions) => void
}

const key: InjectionKey<RoomContext> = Symbol('room')

export const provideRoom = (context: RoomContext) => provide(key, context)

export function useRoom() {
  const context = inject(key)
  if (!context) throw new Error('useRoom is for what stands in a chat room')
  return context
}
