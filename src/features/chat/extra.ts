import type { Component } from 'vue'
import type { Chat } from '@/domain/messages/chat'
import type { TimelineEntry } from '@/domain/messages/message'
import type { RoomContext } from './roomContext'

/**
 * Where an extra can render a component, from top to bottom. `inField` is above the text field, for parts of the
 * message that is being written. `overPage` is for sheets.
 */
export type ExtraPosition = 'aboveList' | 'aboveComposer' | 'inField' | 'overPage'

/** Entry of the panel behind the composer's plus button. */
export interface PanelEntry {
  label: string
  icon: Component
  run: (context: RoomContext) => unknown
  /** A group without messages also shows this entry as a button in their place. */
  showsInEmptyChat?: boolean
}

/** Entry of a message's menu. */
export interface MenuEntry {
  label: string
  icon: Component
  /** Whether the action is possible for this message now. */
  isAvailable: (message: TimelineEntry, context: RoomContext) => boolean
  run: (message: TimelineEntry, context: RoomContext) => unknown
}

/**
 * A feature of a room besides messages and composer, such as the announcement or quick replies. Each is a file in
 * `extras/`. All files there are loaded; there is no list to extend.
 */
export interface RoomExtra {
  /** Kinds of conversations that have it. */
  in: readonly Chat['kind'][]
  /** Sort order among components at the same position, ascending from the top. */
  order?: number
  /** Runs each time a room of this kind opens: for listeners, requests, `provide` and actions. */
  setup?: (context: RoomContext) => void
  /** Components without props: they use `useRoom()`. */
  views?: Partial<Record<ExtraPosition, Component>>
  panel?: readonly PanelEntry[]
  menu?: readonly MenuEntry[]
}

export const defineExtra = (extra: RoomExtra) => extra
