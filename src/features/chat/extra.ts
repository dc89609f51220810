import type { Component } from 'vue'
import type { Chat } from '@/domain/messages/chat'
import type { Entry } from '@/domain/messages/message'
import type { RoomContext } from './roomContext'

/**
 * Where a view can stand, from top to bottom. What belongs to the message that is being written stands in its field;
 * what lies over the page is a sheet, and opens itself.
 */
export type Place = 'aboveList' | 'aboveComposer' | 'inField' | 'overPage'

/** Behind the plus of the composer. */
export interface PanelEntry {
  label: string
  icon: Component
  run: (context: RoomContext) => unknown
  /** A group without messages shows it as a button, too. */
  startsGroup?: boolean
}

/** In the menu of a message that is held. */
export interface MenuEntry {
  label: string
  icon: Component
  /** Whether the person may do it with this message now. */
  fits: (message: Entry, context: RoomContext) => boolean
  run: (message: Entry, context: RoomContext) => unknown
}

/**
 * Something that a room has besides its messages and its composer: a notice, quick replies, a menu. Each is a file of
 * its own in `extras/`, and nothing else lists them.
 */
export interface RoomExtra {
  /** The conversations that have it. */
  in: readonly Chat['kind'][]
  /** Of several in one place the lowest stands above. */
  order?: number
  /** Runs once, when such a room opens: may listen, load, `provide` and offer actions. */
  setup?: (context: RoomContext) => void
  /** They get no props: `useRoom()` tells them where they are. */
  views?: Partial<Record<Place, Component>>
  panel?: readonly PanelEntry[]
  menu?: readonly MenuEntry[]
}

export const defineExtra = (extra: RoomExtra) => extra
