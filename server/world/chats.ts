export interface Message {
  /** Increases over all chats. */
  log_id: number
  /** The author. 0: a merchant's customer service, or the server. */
  uid: number
  /** The customer service agent who wrote it. */
  staff?: number
  /** The content, exactly as sent, so that the sender's app recognizes it. */
  msn: string
  /** Exactly as sent. Some apps send a string, so it is converted with `Number` before comparing. */
  msn_type: number
  /** In seconds since 1970. */
  send_time: number
  /** A system message. */
  is_system?: 1
  system_event?: 'group_join_apply'
  /** The user who caused the system message. */
  done_by?: number
  quote_log_id?: number
  /** The message it replies to, as it was at that time. */
  quote?: QuotedMessage
  at_all?: boolean
  at_user_ids?: number[]
}

export interface QuotedMessage {
  log_id: number
  msn_type: number
  plain_text: string
  /** Missing if the message was deleted. */
  user_id?: number
  sender_nickname?: string
  sender_avatar?: string
  content?: string
  image?: string
}

export interface ChatMember {
  uid: number
  /** Id of the last read message. */
  read_log_id: number
  /** Last message when the user removed the conversation from the list. A newer message shows it again. */
  deleted_log_id?: number
}

/** Common to groups, private chats and merchant chats. */
export interface Chat {
  /** Oldest first. */
  messages: Message[]
  members: Map<number, ChatMember>
}

/** A private chat, or a chat with a merchant. */
export interface Conversation extends Chat {
  /** Id of the conversation. */
  service_user_id: number
  /** Missing: private chat. 0: the platform's customer service. */
  mer_id?: number
}

export interface Merchant {
  mer_id: number
  mer_name: string
  mer_avatar: string
  /** Customer service agents. */
  staff: number[]
}

/** A quick reply for private chats. */
export interface QuickReply {
  reply_id: number
  uid: number
  content: string
  /** The highest comes first. */
  sort: number
  /** 0: hidden in chats. */
  status: number
}

/** Type of a withdrawn message. */
export const WITHDRAWN = 100

/** Unread messages by others. Users who aren't in the chat have none. */
function getUnreadMessages({ messages, members }: Chat, uid: number) {
  const lastReadId = members.get(uid)?.read_log_id ?? Infinity
  return messages
    .slice(messages.findLastIndex(message => message.log_id <= lastReadId) + 1)
    .filter(message => message.uid !== uid && message.done_by !== uid && Number(message.msn_type) !== WITHDRAWN)
}

export const countUnread = (chat: Chat, uid: number) => getUnreadMessages(chat, uid).length

/** Whether an unread message mentions the user. */
export const isMentioned = (chat: Chat, uid: number) =>
  getUnreadMessages(chat, uid).some(({ at_all, at_user_ids }) => at_all || at_user_ids?.includes(uid))

export const getLastLogId = ({ messages }: Chat) => messages.at(-1)?.log_id ?? 0

export function markRead(chat: Chat, uid: number) {
  const reader = chat.members.get(uid)
  if (reader) reader.read_log_id = Math.max(reader.read_log_id, getLastLogId(chat))
}

/** Whether the user's list contains the conversation. A new group without messages is listed, too. */
export const isListed = (chat: Chat, uid: number) => getLastLogId(chat) > (chat.members.get(uid)?.deleted_log_id ?? -1)

export const findMessage = ({ messages }: Chat, log_id: unknown) =>
  messages.findLast(message => message.log_id === Number(log_id))

/** Removes messages and returns their ids. Replies to them quote `placeholder` from then on. */
export function removeMessages({ messages }: Chat, shouldRemove: (message: Message) => boolean, placeholder: string) {
  const removedIds = new Set<number>()
  for (let index = messages.length - 1; index >= 0; index--) {
    if (shouldRemove(messages[index]!)) removedIds.add(messages.splice(index, 1)[0]!.log_id)
  }
  for (const message of messages) {
    const { quote_log_id = 0 } = message
    if (removedIds.has(quote_log_id))
      message.quote = { log_id: quote_log_id, msn_type: 1 /* text */, plain_text: placeholder }
  }
  return [...removedIds]
}

/** By message type. */
const placeholders: Record<number, string> = {
  2: '[表情]',
  3: '[图片]',
  9: '[发布商品]',
  10: '[发布求购]',
  12: '[视频]',
  [WITHDRAWN]: '撤回了一条消息',
}

/** The message as text, for replies and searches. */
export const plainText = ({ msn, msn_type }: Pick<Message, 'msn' | 'msn_type'>) =>
  placeholders[Number(msn_type)] ??
  String(msn)
    .replace(/\[emoji:[\w-]+\]/g, '[表情]')
    .trim()
