import type { MessageRecord } from '@/api/chats'
import { readAnswered } from './answered'
import type { Answered } from './answered'
import type { KindName, MessageKinds } from './kind'
import { kindNamed, kindOfType } from './kinds'

/** What a message says, whoever looks at it: a room, the list of conversations and the banner show the same record. */
export interface MessageContent<Kind extends KindName = KindName> {
  readonly kind: Kind
  /** The server's number; some kinds have several. */
  readonly type: number
  /** A text, an address, an id or the JSON of a card: as the type has it, and as it is sent. */
  readonly content: string
  /** What the kind has read out of the rest. */
  readonly data: MessageKinds[Kind]
  /** A message with a higher one is a newer state of the same. */
  readonly revision: number
  /** What it answers. */
  readonly answered?: Answered
  /** A line of the server's own, and what it tells. */
  readonly event?: string
}

export const TEXT = 1
export const PICTURE = 3
export const VIDEO = 12
export const WITHDRAWN = 100

const known = new WeakMap<MessageRecord, MessageContent>()

/** Reads a message of the server's. A record is read once, whoever asks again. */
export function readContent(source: MessageRecord): MessageContent {
  const content = known.get(source) ?? read(source)
  known.set(source, content)
  return content
}

function read(source: MessageRecord): MessageContent {
  const type = source.msn_type || TEXT
  // Some servers leave its words in a message that was taken back.
  if (source.is_revoked && type !== WITHDRAWN) return { kind: 'withdrawn', type: WITHDRAWN, content: '', data: undefined, revision: 0 }
  const isNotice = source.is_system === 1 && type !== WITHDRAWN
  const kind = isNotice ? 'notice' : kindOfType(type)
  const { read: readData, revision } = kindNamed(kind)
  const data = readData?.(source)
  return {
    kind,
    type,
    content: source.msn ?? '',
    data: data as MessageContent['data'],
    revision: revision?.(data) ?? 0,
    answered: readAnswered(source),
    ...isNotice && { event: source.system_event || 'notice' },
  }
}
