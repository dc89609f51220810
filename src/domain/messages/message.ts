import type { MessageRecord } from '@/api/chats'
import type { Id } from '@/api/parameters'
import type { Chat } from './chat'
import { readContent } from './content'
import type { MessageContent } from './content'
import type { Mention } from './draft'
import type { KindName } from './kind'
import { isOwnSide, readSender } from './sender'
import type { Sender } from './sender'

/** Fields of all messages that a chat shows. */
interface CommonFields<Kind extends KindName> extends MessageContent<Kind> {
  /** Key of the row. The server's message takes over the key of the sent copy, so that the row stays the same. */
  readonly key: string
  /** In seconds; 0 when unknown. */
  readonly time: number
  /** The message is on the viewer's side of the chat: see `isOwnSide`. */
  readonly isOwn: boolean
  readonly sender: Sender
  /** For a picture or video that was sent from this phone: the URL of the local file, which needs no download. */
  readonly preview?: string
}

/** A message from the server. */
export interface Message<Kind extends KindName = KindName> extends CommonFields<Kind> {
  /** Ids increase with time. */
  readonly id: number
  /** The server's record. */
  readonly source: MessageRecord
}

/** A sent message, until its echo arrives from the server. The content is empty during an upload. */
export interface LocalCopy<Kind extends KindName = KindName> extends CommonFields<Kind> {
  readonly id?: undefined
  /** Mentioned users. The server's messages have them in `source`. */
  readonly mentions?: readonly Mention[]
  // The next two names are also stored on phones, so they can't change.
  /** Id of the newest message when this one was sent; 0 if none was loaded. The copy is shown below that one. */
  readonly behind: number
  /**
   * Id. Only a message with a higher one can be the copy's echo. At first the same as `behind`; it rises when older
   * messages are removed from memory, because none of those is the echo.
   */
  readonly after: number
  /** The message wasn't sent, or the server doesn't have it. The user can send it again. */
  readonly undelivered: boolean
}

/** A message in a chat: the server's, or the local copy of a sent one. */
export type TimelineEntry<Kind extends KindName = KindName> = Message<Kind> | LocalCopy<Kind>

export const isLocalCopy = (entry: TimelineEntry): entry is LocalCopy => entry.id === undefined

/** Undefined for a record without an id. */
export function readMessage(source: MessageRecord, chat: Chat, me: Id): Message | undefined {
  const id = Number(source.log_id)
  if (!(id > 0)) return undefined
  const isOwn = isOwnSide(source, chat, me)
  return {
    id,
    key: String(id),
    time: Math.floor(Number(source.send_time)) || 0,
    isOwn,
    sender: readSender(source, chat, isOwn),
    source,
    ...readContent(source), // a spread before other fields is 50 times slower in the oldest WebViews
  }
}
