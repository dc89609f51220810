import { buildChatSessionKey } from '@/domain/messages/conversation'
import { firstNonEmptyText, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { formatChatMessagePreview } from '@/domain/messages/preview'
import { groupRemarkOf, groupTarget, privateTarget } from './bannerTarget'
import type { ChatBannerTarget } from './bannerTarget'
import { groupNumberOf, isGroupMessage, isOwnMessage, readPeople, senderNameOf, senderOf } from './messagePeople'
import type { People } from './messagePeople'

export interface InAppBanner {
  /** One message has one key, whichever way it arrives. */
  key: string
  title: string
  body: string
  avatar: string
  target: ChatBannerTarget
}

/** The banner has one line for each text; what is longer would only cost time. */
const LONGEST_LINE = 100

export function getMessageKey(message: Fields) {
  const conversation = buildChatSessionKey(message) || groupNumberOf(message)
  for (const name of ['service_log_id', 'log_id', 'message_id', 'msg_id']) {
    const id = firstNonEmptyText(...valuesOf(message, name))
    if (id) return `${conversation} ${name} ${id}`
  }
  const time = firstNonEmptyText(message.create_time, message.send_time, message.time)
  return `${conversation} ${time} ${firstNonEmptyText(message.plain_text, message.msn, message.content).slice(0, LONGEST_LINE)}`
}

export function buildInAppMessageBanner(message: Fields, currentUid: string | number | null): InAppBanner {
  const people = readPeople(message)
  const isGroup = isGroupMessage(message)
  const title = firstNonEmptyText(message.notification_banner_title)
    || (isGroup ? groupTitle(message, people) : privateTitle(message, people))
  const body = firstNonEmptyText(message.notification_banner_body) || formatChatMessagePreview(message, {
    isGroup,
    isCurrentUser: isOwnMessage(message, currentUid),
    senderName: senderNameOf(message, people),
  })
  return {
    key: getMessageKey(message),
    title: title.slice(0, LONGEST_LINE),
    body: body.slice(0, LONGEST_LINE),
    avatar: isGroup ? groupAvatar(message, people) : privateAvatar(people),
    target: isGroup ? groupTarget(message, people, title) : privateTarget(message, people),
  }
}

const groupTitle = (message: Fields, people: People) => groupRemarkOf(message, people)
  || firstNonEmptyText(...valuesOf(message, 'group_name'), ...valuesOf(people.group, 'group_name', 'name'))
  || '群聊'

const privateTitle = (message: Fields, people: People) =>
  firstNonEmptyText(...valuesOf(message, 'conversation_name', 'chat_name'), ...valuesOf(people.merchant, 'mer_name'))
  || senderOf(message, people).name
  || senderNameOf(message, people)
  || '新消息'

const groupAvatar = (message: Fields, { group }: People) =>
  firstNonEmptyText(...valuesOf(group, 'group_avatar'), ...valuesOf(message, 'group_avatar'))

const privateAvatar = ({ service, merchant, user, sender }: People) => firstNonEmptyText(
  ...valuesOf(service, 'avatar', 'user_avatar'),
  ...valuesOf(merchant, 'mer_avatar'),
  ...valuesOf(user, 'user_avatar', 'avatar'),
  ...valuesOf(sender, 'user_avatar', 'avatar'),
)
