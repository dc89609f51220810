import { firstNonEmptyText, firstSet, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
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

const known = new WeakMap<Fields, MessageContent>()

/** Reads a message of the server's. A record is read once, whoever asks again. */
export function readContent(source: Fields): MessageContent {
  const content = known.get(source) ?? read(source)
  known.set(source, content)
  return content
}

function read(source: Fields): MessageContent {
  const type = Number(firstSet(...valuesOf(source, 'msn_type')) ?? TEXT)
  const isNotice = source.is_system === 1 && type !== WITHDRAWN
  const kind = isNotice ? 'notice' : kindOfType(type)
  const { read: readData, revision } = kindNamed(kind)
  const data = readData?.(source)
  return {
    kind,
    type,
    content: asText(source.msn),
    data: data as MessageContent['data'],
    revision: revision?.(data) ?? 0,
    answered: readAnswered(source),
    ...isNotice && { event: firstNonEmptyText(...valuesOf(source, 'system_event')) || 'notice' },
  }
}

const asText = (content: unknown) => typeof content === 'string' ? content : JSON.stringify(content ?? undefined) ?? ''
