import type { Id } from '@/api/parameters'
import { firstNonEmptyText, firstSet, recordOf, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { buildChatSessionKey, readChat, readKnownGroup } from '@/domain/messages/chat'
import type { Chat } from '@/domain/messages/chat'
import type { Known } from '@/domain/messages/openChat'
import { idOfMessage } from '@/domain/messages/ownMessages'
import { formatChatMessagePreview } from '@/domain/messages/preview'
import { getAnnouncedName } from '@/domain/messages/sender'

export interface InAppBanner {
  /** One message has one key, whichever way it arrives. */
  key: string
  /** The server's number of the message. */
  id: string
  title: string
  body: string
  avatar: string
  /** What a tap opens; nothing when the message names no chat. */
  chat?: Chat
  known: Known
}

/** The banner has one line for each text; what is longer would only cost time. */
const LONGEST_LINE = 100

export function getMessageKey(message: Fields) {
  const conversation = buildChatSessionKey(message)
  for (const name of ['service_log_id', 'log_id', 'message_id', 'msg_id']) {
    const id = firstNonEmptyText(...valuesOf(message, name))
    if (id) return `${conversation} ${name} ${id}`
  }
  const time = firstNonEmptyText(message.create_time, message.send_time, message.time)
  return `${conversation} ${time} ${firstNonEmptyText(message.plain_text, message.msn, message.content).slice(0, LONGEST_LINE)}`
}

/** For a message of somebody else's. */
export function buildInAppMessageBanner(message: Fields, me: Id | null): InAppBanner {
  const chat = readChat(message, me)
  const senderName = getAnnouncedName(message)
  const shown = chat?.kind === 'group' ? showGroup(message) : showOther(message, senderName)
  const title = firstNonEmptyText(message.notification_banner_title, shown.title)
  const body = firstNonEmptyText(message.notification_banner_body)
    || formatChatMessagePreview(message, { isGroup: chat?.kind === 'group', senderName })
  return { ...shown, key: getMessageKey(message), id: String(idOfMessage(message)), title: title.slice(0, LONGEST_LINE), body: body.slice(0, LONGEST_LINE), chat }
}

function showGroup(message: Fields) {
  const known = readKnownGroup(message)
  return {
    title: known.groupRemark || known.groupName || '群聊',
    avatar: firstNonEmptyText(...valuesOf(message.group, 'group_avatar'), ...valuesOf(message, 'group_avatar')),
    known,
  }
}

const showOther = (message: Fields, senderName: string) => ({
  title: firstNonEmptyText(...valuesOf(message, 'conversation_name', 'chat_name'), ...valuesOf(message.merchant, 'mer_name'), senderName, '新消息'),
  avatar: firstNonEmptyText(
    ...valuesOf(recordOf(message, 'service', 'customer_service'), 'avatar', 'user_avatar'),
    ...valuesOf(message.merchant, 'mer_avatar'),
    ...[recordOf(message, 'user', 'user_info'), message.sender].flatMap(person => valuesOf(person, 'user_avatar', 'avatar')),
  ),
  known: { service_user_id: firstSet(...valuesOf(message, 'service_user_id')) },
})
