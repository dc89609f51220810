import type { MessageRecord } from '@/api/chats'
import type { Id } from '@/api/parameters'
import type { Chat } from './chat'
import { readContent } from './content'
import type { MessageContent } from './content'
import type { Mention } from './draft'
import type { KindName } from './kind'
import { isOwnSide, readSender } from './sender'
import type { Sender } from './sender'

interface Shown<Kind extends KindName> extends MessageContent<Kind> {
  /** Names its row. An echo takes over the key of its copy, so that the row stays the same. */
  readonly key: string
  /** In seconds; 0 when it isn't known. */
  readonly time: number
  /** The person who looks at it wrote it. */
  readonly own: boolean
  readonly sender: Sender
  /** The phone's own picture of what was sent from here: it is there without loading. */
  readonly preview?: string
}

/** What the server has, as a room shows it. */
export interface Message<Kind extends KindName = KindName> extends Shown<Kind> {
  /** The server numbers its messages in order. */
  readonly id: number
  /** As it arrived. */
  readonly source: MessageRecord
}

/** What was sent from here, until the server's own message comes back. While it is being uploaded its content is empty. */
export interface Copy<Kind extends KindName = KindName> extends Shown<Kind> {
  readonly id?: undefined
  /** Whom it mentions; the server's message says it in its source. */
  readonly mentions?: readonly Mention[]
  /** The newest message that was known when this one was written: it stands behind that. */
  readonly behind: number
  /** No message up to this one can be its echo. */
  readonly after: number
  readonly undelivered: boolean
}

export type Entry<Kind extends KindName = KindName> = Message<Kind> | Copy<Kind>

export const isCopy = (entry: Entry): entry is Copy => entry.id === undefined

/** Answers nothing for what names no message. */
export function readMessage(source: MessageRecord, chat: Chat, me: Id): Message | undefined {
  const id = Number(source.log_id)
  if (!(id > 0)) return undefined
  const own = isOwnSide(source, chat, me)
  return {
    id,
    key: String(id),
    time: Math.floor(Number(source.send_time)) || 0,
    own,
    sender: readSender(source, chat, own),
    source,
    ...readContent(source), // a spread in front of fields takes 50 times as long in the oldest WebViews
  }
}
