import type { MessageRecord } from '@/api/chats'
import type { KindName, MessageKinds } from './kind'
import { getKind, kindOfType } from './kinds'
import { readQuotedMessage } from './quotedMessage'
import type { QuotedMessage } from './quotedMessage'

/** A message's content, independent of its chat. Rooms, the list of conversations and banners share it. */
export interface MessageContent<Kind extends KindName = KindName> {
  readonly kind: Kind
  /** The server's message type. Some kinds have several. */
  readonly type: number
  /** Text, URL, id or JSON, depending on the type. It is sent in the same form. */
  readonly content: string
  /** Data that the kind's `read` has returned. */
  readonly data: MessageKinds[Kind]
  /** A higher revision replaces a lower one of the same message. */
  readonly revision: number
  /** The quoted message, to which this one replies. */
  readonly answered?: QuotedMessage
  /** Type of event, for system messages. */
  readonly event?: string
}

// Message types of the server that the app needs by name.
export const TEXT = 1
export const PICTURE = 3
export const VIDEO = 12
export const WITHDRAWN = 100

const cache = new WeakMap<MessageRecord, MessageContent>()

/** Parses a message from the server. The result is cached for each record. */
export function readContent(source: MessageRecord): MessageContent {
  const content = cache.get(source) ?? parseContent(source)
  cache.set(source, content)
  return content
}

function parseContent(source: MessageRecord): MessageContent {
  const type = source.msn_type || TEXT
  // Some servers keep the text of a withdrawn message.
  if (source.is_revoked && type !== WITHDRAWN)
    return { kind: 'withdrawn', type: WITHDRAWN, content: '', data: undefined, revision: 0 }
  const isSystemMessage = source.is_system === 1 && type !== WITHDRAWN
  const kind = isSystemMessage ? 'notice' : kindOfType(type)
  const { read: readData, revision } = getKind(kind)
  const data = readData?.(source)
  return {
    kind,
    type,
    content: source.msn ?? '',
    data: data as MessageContent['data'],
    revision: revision?.(data) ?? 0,
    answered: readQuotedMessage(source),
    // Never empty, because it also marks system messages.
    ...(isSystemMessage && { event: source.system_event || 'notice' }),
  }
}
