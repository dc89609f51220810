import type { Chat } from '@/domain/messages/chatFrames'
import { firstNonEmptyText, firstSet, recordOf, valuesOf } from '@/domain/messages/fields'
import type { Fields } from '@/domain/messages/fields'
import { getGroupMessageSenderName, isCurrentUserGroupMessage } from '@/domain/messages/sender'
import { readTime } from '@/ui/formatTime'

type Id = string | number

export const TEXT = 1
export const EMOJI = 2
export const PICTURE = 3
export const VIDEO = 12
export const WITHDRAWN = 100

export interface Sender {
  id: Id
  name: string
  avatar: string
  /** A merchant's service, and no person. */
  isShop?: boolean
}

interface Content {
  /** Names its row. An echo takes over the key of its copy, so that the row stays the same. */
  readonly key: string
  readonly type: number
  /** A text, an address, an id or the JSON of a card: as the type has it. */
  readonly content: string
  /** In seconds; 0 when it isn't known. */
  readonly time: number
  /** The person who looks at it wrote it. */
  readonly own: boolean
  readonly sender: Sender
  /** The phone's own picture of what was sent from here: it is there without loading. */
  readonly preview?: string
}

/** What the server has. */
export interface Message extends Content {
  /** The server numbers its messages in order. */
  readonly id: number
  /** A line of the server's own, and what it tells. */
  readonly event?: string
  /** As it arrived, for cards, quotes and mentions. */
  readonly source: Fields
}

/** What was sent from here, until the server's own message comes back. While it is being uploaded its content is empty. */
export interface Copy extends Content {
  readonly id?: undefined
  /** The newest message that was known when this one was written. */
  readonly after: number
  readonly undelivered: boolean
}

export type Entry = Message | Copy

export const isCopy = (entry: Entry): entry is Copy => entry.id === undefined

/** Answers nothing for what names no message. */
export function readMessage(source: Fields, chat: Chat, me: Id): Message | undefined {
  const id = Number(firstSet(...valuesOf(source, 'log_id', 'service_log_id', 'message_id')))
  if (!(id > 0)) return undefined
  const own = isOwn(source, chat, me)
  return {
    id,
    key: String(id),
    type: Number(firstSet(...valuesOf(source, 'msn_type')) ?? TEXT),
    content: asText(source.msn),
    time: Math.floor((readTime(source.send_time) ?? readTime(source.create_time) ?? 0).valueOf() / 1000),
    own,
    sender: readSender(source, chat, own),
    ...source.is_system === 1 && { event: firstNonEmptyText(source.system_event) || 'notice' },
    source,
  }
}

const asText = (content: unknown) => typeof content === 'string' ? content : JSON.stringify(content) ?? ''

function isOwn(source: Fields, chat: Chat, me: Id) {
  switch (chat.kind) {
    case 'group': return isCurrentUserGroupMessage(source, me)
    case 'private': return String(source.uuid) === String(chat.uuid) // it names who gets the message
    case 'service': return Number(source.send_type) !== 1
    case 'customer': return Number(source.send_type) === 1
  }
}

function readSender(source: Fields, chat: Chat, own: boolean): Sender {
  const fromService = chat.kind === 'service' ? !own : chat.kind === 'customer' && own
  const person = recordOf(source, fromService ? 'service' : 'user')
  return {
    id: firstSet(person.uuid, person.uid) ?? 0,
    name: chat.kind === 'group' ? getGroupMessageSenderName(source) || '群成员' : firstNonEmptyText(person.remark_name, person.nickname),
    avatar: firstNonEmptyText(person.avatar),
    ...fromService && { isShop: true },
  }
}
