import type { Component } from 'vue'
import type { MessageRecord } from '@/api/chats'

/**
 * What each kind of message brings along besides its text; `undefined` where that is all. A kind's own file adds its
 * line here, and so makes its name known:
 *
 *   declare module '../kind' { interface MessageKinds { order: { number: string } } }
 */
export interface MessageKinds {
  /** Of a type that the app doesn't know yet. */
  unknown: undefined
}

export type KindName = keyof MessageKinds

/** All that the app knows about one kind of message. Each has a file in `kinds/`, which is called like the kind. */
export interface MessageKind<Data = unknown> {
  /** The server's numbers for it, each with the words that stand for such a message where there is one line. */
  types: Readonly<Record<number, string>>
  /** Its content is a text for people: it stands in the room, and `everywhere` also in that line. */
  speaks?: 'in the room' | 'everywhere'
  /** Puts its content into words, where that alone would tell nobody anything. */
  tell?: (type: number, content: string) => string
  /** Reads what it brings along, once, when it comes in. */
  read?: (source: MessageRecord) => Data
  /** Rises with each change. A newer state takes the place of the one that is shown. */
  revision?: (data: Data) => number
  /**
   * Draws it in a room, and gets the message as `message`. Its code comes with the first message that needs it.
   * Without one the row shows a text.
   */
  body?: () => Promise<{ default: Component }>
  /** What people may do with it. */
  canCopy?: boolean
  canAnswer?: boolean
  canWithdraw?: boolean
}

/** For a kind's own file; keeps its name and its data together. */
export const defineKind = <Name extends KindName>(kind: MessageKind<MessageKinds[Name]>) => kind
