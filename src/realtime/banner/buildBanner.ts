import type { MessageFrame } from '@/api/frames'
import type { Id } from '@/api/parameters'
import { getChatKey, readGroupInfo } from '@/domain/messages/chat'
import type { Chat } from '@/domain/messages/chat'
import { chatOfMessage } from '@/domain/messages/chatOfMessage'
import type { ChatDetails } from '@/domain/messages/openChat'
import { formatChatMessagePreview } from '@/domain/messages/preview'
import { getBannerSenderName } from '@/domain/messages/sender'

export interface InAppBanner {
  /** Identifies the message, in whichever way it arrives. */
  key: string
  /** The server's id of the message. */
  id: string
  title: string
  body: string
  avatar: string
  /** The chat that a tap opens. Missing if the message names none. */
  chat?: Chat
  /**
   * What the message says about the chat, for its page: a group's names, number and member count, or the
   * `service_user_id` of any other chat.
   */
  chatDetails: ChatDetails
}

/** The banner shows one line of each text, so longer ones only cost time. */
const MAX_LINE_LENGTH = 100

/** A message without an id is identified by its time and text. */
export function getMessageKey(message: MessageFrame, chat?: Chat) {
  const { log_id, send_time = '', plain_text, msn = '' } = message
  return [chat && getChatKey(chat), log_id ?? `${send_time} ${(plain_text || msn).slice(0, MAX_LINE_LENGTH)}`].join(' ')
}

/** For messages of other users. */
export function buildInAppMessageBanner(message: MessageFrame, ownUid: Id | null): InAppBanner {
  const chat = chatOfMessage(message, ownUid)
  const isGroup = message.chat_type === 3 || chat?.kind === 'group' // 3: group
  const senderName = getBannerSenderName(message)
  const description = isGroup ? describeGroup(message) : describeSender(message, senderName)
  const title = message.notification_banner_title || description.title
  const body = message.notification_banner_body || formatChatMessagePreview(message, { isGroup, senderName })
  return {
    ...description,
    key: getMessageKey(message, chat),
    id: String(message.log_id),
    title: title.slice(0, MAX_LINE_LENGTH),
    body: body.slice(0, MAX_LINE_LENGTH),
    chat,
  }
}

function describeGroup(message: MessageFrame) {
  const chatDetails = readGroupInfo(message)
  return {
    title: chatDetails.groupRemark || chatDetails.groupName || '群聊',
    avatar: message.group_avatar ?? '',
    chatDetails,
  }
}

const describeSender = (
  { mer_name, mer_avatar, service, user, service_user_id }: MessageFrame,
  senderName: string,
) => ({
  title: mer_name || senderName || '新消息',
  avatar: service?.avatar || mer_avatar || user?.avatar || '',
  chatDetails: { service_user_id },
})
