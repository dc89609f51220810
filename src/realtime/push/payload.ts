import { isRecord, parseRecord } from '@/domain/fields'
import type { Chat } from '@/domain/messages/chat'
import { storage } from '@/platform/storage'

interface ChatPushData {
  notification_payload_version: 1
  type: 'chat'
  /** 2: private chat, 3: group. */
  chat_type: 2 | 3
  conversation_key: string
  notification_id: number
  notification_title: string
  notification_body: string
  unread_count: number
  sender_uid: number
  /** 0 in a private chat. */
  group_id: number
  business_message_id: string
}

/** A notification about a chat message, from any push service. */
interface ChatPushPayload {
  destination: 'messages'
  data: ChatPushData
  provider_message_id?: string
}

const LAST_HANDLED_KEY = 'PUSH_LAST_HANDLED_NOTIFICATION_ID'
const MAX_INT32 = 2 ** 31 - 1

const isIntegerBetween = (value: unknown, min: number, max = Number.MAX_SAFE_INTEGER): value is number =>
  Number.isInteger(value) && (value as number) >= min && (value as number) <= max

/** Identifies the notifications of one chat. Empty if there is no such type of chat, or if the id is invalid. */
export function getChatConversationKey(chatType: unknown, id: unknown) {
  const prefix = { 2: 'chat.private.', 3: 'chat.group.' }[Number(chatType)]
  return prefix && isIntegerBetween(Number(id), 1) ? prefix + Number(id) : ''
}

const oneOf =
  <Value>(...values: Value[]) =>
  (value: unknown) =>
    values.find(allowed => allowed === value)
const integer = (min: number, max?: number) => (value: unknown) =>
  isIntegerBetween(value, min, max) ? value : undefined
const text = (value: unknown) => (typeof value === 'string' && value.trim()) || undefined

/** Each returns the value of its field, or `undefined` if that is invalid. */
const fieldReaders: { [Name in keyof ChatPushData]: (value: unknown) => ChatPushData[Name] | undefined } = {
  notification_payload_version: oneOf(1),
  type: oneOf('chat'),
  chat_type: oneOf(2, 3),
  conversation_key: text,
  notification_id: integer(1, MAX_INT32),
  notification_title: text,
  notification_body: text,
  unread_count: integer(1, MAX_INT32),
  sender_uid: integer(1),
  group_id: integer(0),
  business_message_id: text,
}

/** Returns nothing unless all fields are valid, and name the same chat. */
function readChatPushData(source: unknown) {
  if (!isRecord(source)) return undefined
  const fields = Object.entries(fieldReaders).map(([name, read]) => [name, read(source[name])] as const)
  if (fields.some(([, value]) => value === undefined)) return undefined
  const data = Object.fromEntries(fields) as unknown as ChatPushData

  const isPrivate = data.chat_type === 2
  if (isPrivate && data.group_id !== 0) return undefined
  const key = getChatConversationKey(data.chat_type, isPrivate ? data.sender_uid : data.group_id)
  return data.conversation_key === key ? data : undefined
}

/** Returns `null` for everything but a valid notification about a chat. */
export function normalizePushPayload(raw: unknown): ChatPushPayload | null {
  const outer = parseRecord(raw)
  if (!outer) return null
  const inner = 'payload' in outer ? parseRecord(outer.payload) : (readXiaomiMessage(outer.key_message) ?? outer)
  const data = inner?.destination === 'messages' ? readChatPushData(inner.data) : undefined
  if (!data) return null
  const messageId = String(outer.messageId || outer.message_id || outer.provider_message_id || '').trim()
  return { destination: 'messages', data, ...(messageId && { provider_message_id: messageId }) }
}

/** The chat that a tapped notification opens. */
export const getPushDestination = ({ data }: ChatPushPayload): Chat =>
  data.chat_type === 2 ? { kind: 'private', uuid: data.sender_uid } : { kind: 'group', group_id: data.group_id }

/**
 * Returns `true` once per notification. Phones can report the same tap with the app's launch, and again through the
 * plug-in.
 */
export function claimPushNotification({ provider_message_id: id }: Pick<ChatPushPayload, 'provider_message_id'>) {
  if (!id) return true
  if (storage.get(LAST_HANDLED_KEY) === id) return false
  storage.set(LAST_HANDLED_KEY, id)
  return true
}

/**
 * Xiaomi phones describe a message as a text with each value in braces: `… content={{"destination":…}} …`. Returns the
 * JSON after `content=`. More text can follow it, so this looks for its closing brace.
 */
function readXiaomiMessage(message: unknown) {
  const start = typeof message === 'string' ? message.indexOf('content=') : -1
  if (start < 0) return undefined
  const content = (message as string)
    .slice(start)
    .replace(/^[^{]*/, '')
    .replace(/^\{\s*(?=\{)/, '')
  let depth = 0
  // Braces within the JSON's strings don't count, so each string is a single token.
  for (const { 0: token, index } of content.matchAll(/"(?:[^"\\]|\\[^]?)*"?|[{}]/g)) {
    if (token === '{') depth += 1
    if (token === '}') depth -= 1
    if (depth === 0) return parseRecord(content.slice(0, index + 1))
  }
  return undefined
}
