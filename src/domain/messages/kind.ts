import type { Component } from 'vue'
import type { MessageRecord } from '@/api/chats'

/**
 * Data of each kind of message besides its text, or `NoData`. Each kind declares its own type:
 *
 *   declare module '../kind' { interface MessageKinds { order: { number: string } } }
 */
export interface MessageKinds {
  /** A type that this app version doesn't know. */
  unknown: NoData
}

export type NoData = undefined

export type KindName = keyof MessageKinds

/** Description of a kind of message. Each kind has a file with its name in `kinds/`. */
export interface MessageKind<Data = unknown> {
  /**
   * The text for one-line previews, by the server's message type. All types of this kind are listed here. A type's text
   * is empty if previews show another one, such as the message's own.
   */
  previewTexts: Readonly<Record<number, string>>
  /**
   * For a kind whose content is readable text: `in the room` shows it only in the chat, `everywhere` also in one-line
   * previews.
   */
  showsText?: 'in the room' | 'everywhere'
  /** Turns the content into readable text. */
  formatContent?: (type: number, content: string) => string
  /** Parses the kind's data once, when the message arrives. */
  read?: (source: MessageRecord) => Data
  /** Increases with each change. A higher revision replaces the shown one. */
  revision?: (data: Data) => number
  /**
   * Component for chats, with the message as its prop `message`. Loaded with the first message of this kind. Without a
   * component, chats show the content as text, or else the preview text.
   */
  body?: () => Promise<{ default: Component }>
  // Entries in the message's menu: 复制, 引用 and 撤回.
  canCopy?: boolean
  canBeQuoted?: boolean
  canWithdraw?: boolean
}

/** Infers the data's type from the kind's name. */
export const defineKind = <Name extends KindName>(kind: MessageKind<MessageKinds[Name]>) => kind
