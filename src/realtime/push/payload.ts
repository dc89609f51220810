import { isRecord, parseRecord } from '@/domain/fields'
import type { Chat } from '@/domain/messages/chat'
import { storage } from '@/platform/storage'

/** A notification about a chat message, from any push service. */
interface ChatPushPayload {
  destination: 'messages'
  data: {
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
  provider_message_id?: string
}

const LAST_HANDLED_KEY = 'PUSH_LAST_HANDLED_NOTIFICATION_ID'
const MAX_INT32 = 2 ** 31 - 1

const isIntegerBetween = (value: unknown, min: number, max = Number.MAX_SAFE_INTEGER): value is number =>
  Number.isInteger(value) && (value as number) >= min && (value as number) <= max

const toTrimmedText = (value: unknown) => typeof value === 'string' ? value.trim() : ''

/** Identifies the notifications of one chat. Empty if there is no such type of chat, or if the id is invalid. */
export function getChatConversationKey(chatType: unknown, id: unknown) {
  const prefix = { 2: 'chat.private.', 3: 'chat.group.' }[Number(chatType)]
  return prefix && isIntegerBetween(Number(id), 1) ? prefix + Number(id) : ''
}

/** Returns `null` for everything but a valid notification about a chat. */
export function normalizePushPayload(raw: unknown): ChatPushPayload | null {
  const outer = parseRecord(raw)
  if (!outer) return null
  const inner = 'payload' in outer ? parseRecord(outer.payload) : readXiaomiMessage(outer.key_message) ?? outer
  const data = inner?.destination === 'messages' && isRecord(inner.data) ? inner.data : {}

  const { notification_payload_version, type, chat_type, notification_id, unread_count, sender_uid, group_id } = data
  const conversation_key = toTrimmedText(data.conversation_key)
  const notification_title = toTrimmedText(data.notification_title)
  const notification_body = toTrimmedText(data.notification_body)
  const business_message_id = toTrimmedText(data.business_message_id)
  if (notification_payload_version !== 1 || type !== 'chat' || (chat_type !== 2 && chat_type !== 3)) return null
  if (!isIntegerBetween(notification_id, 1, MAX_INT32) || !isIntegerBetween(unread_count, 1, MAX_INT32)) return null
  if (!notification_title || !notification_body || !business_message_id) return null
  if (!isIntegerBetween(sender_uid, 1) || !isIntegerBetween(group_id, 0) || (chat_type === 2 && group_id !== 0)) return null
  if (!conversation_key || conversation_key !== getChatConversationKey(chat_type, chat_type === 3 ? group_id : sender_uid)) return null

  const providerMessageId = String(outer.messageId || outer.message_id || outer.provider_message_id || '').trim()
  return {
    destination: 'messages',
    data: {
      notification_payload_version,
      type,
      chat_type,
      conversation_key,
      notification_id,
      notification_title,
      notification_body,
      unread_count,
      sender_uid,
      group_id,
      business_message_id,
    },
    ...providerMessageId && { provider_message_id: providerMessageId },
  }
}

/** The chat that a tapped notification opens. */
export const getPushDestination = ({ data }: ChatPushPayload): Chat =>
  data.chat_type === 2 ? { kind: 'private', uuid: data.sender_uid } : { kind: 'group', group_id: data.group_id }

/** Returns `true` once per notification. Phones can report the same tap with the app's launch, and again through the plug-in. */
export function claimPushNotification({ provider_message_id: id }: Pick<ChatPushPayload, 'provider_message_id'>) {
  if (!id) return true
  if (storage.get(LAST_HANDLED_KEY) === id) return false
  storage.set(LAST_HANDLED_KEY, id)
  return true
}

/**
 * Xiaomi phones describe a message as a text with each value in braces: `… content={{"destination":…}} …`. Returns the JSON after
 * `content=`. More text can follow it, so this looks for its closing brace.
 */
function readXiaomiMessage(message: unknown) {
  const start = typeof message === 'string' ? message.indexOf('content=') : -1
  if (start < 0) return undefined
  const content = (message as string).slice(start).replace(/^[^{]*/, '').replace(/^\{\s*(?=\{)/, '')
  let depth = 0
  // Braces within the JSON's strings don't count, so each string is a single token.
  for (const { 0: token, index } of content.matchAll(/"(?:[^"\\]|\\[^]?)*"?|[{}]/g)) {
    if (token === '{') depth += 1
    if (token === '}') depth -= 1
    if (depth === 0) return parseRecord(content.slice(0, index + 1))
  }
  return undefined
}
