export interface Message {
  /** Rises over all chats. */
  log_id: number
  /** Who wrote it; 0 is a merchant's service, or the server itself. */
  uid: number
  /** Who of the merchant's people wrote for its service. */
  staff?: number
  /** Exactly as it was sent: by this the sender's app knows its own message again. */
  msn: string
  msn_type: number
  send_time: number
  /** Drawn as a line between the messages. */
  is_system?: 1
  system_event?: 'group_join_apply'
  /** Who has done what the line tells. */
  done_by?: number
  quote_log_id?: number
  /** What it answers, as that read then. */
  quote?: AnsweredMessage
  at_all?: boolean
  at_user_ids?: number[]
}

export interface AnsweredMessage {
  log_id: number
  msn_type: number
  plain_text: string
  /** Missing when the message is gone. */
  user_id?: number
  sender_nickname?: string
  sender_avatar?: string
  content?: string
  image?: string
}

export interface Reader {
  uid: number
  /** Everything up to this message has been read. */
  read_log_id: number
  /** Up to here the person took the conversation off the list; something newer brings it back. */
  deleted_log_id?: number
}

/** What groups, private chats and chats with a merchant have in common. */
export interface Chat {
  /** Oldest first. */
  messages: Message[]
  members: Map<number, Reader>
}

/** Between two people, or between one and a merchant's service. */
export interface Conversation extends Chat {
  service_user_id: number
  /** Missing between two people; 0 is the company's own service. */
  mer_id?: number
}

export interface Merchant {
  mer_id: number
  mer_name: string
  mer_avatar: string
  /** Who may answer for it. */
  staff: number[]
}

/** A sentence that somebody keeps at hand for private chats. */
export interface QuickReply {
  reply_id: number
  uid: number
  content: string
  sort: number
  status: number
}

/** The type of a message that says which other one was taken back. */
export const WITHDRAWN = 100

/** What others wrote since the person looked last. */
function unreadMessages({ messages, members }: Chat, uid: number) {
  const read = members.get(uid)?.read_log_id ?? Infinity
  return messages
    .slice(messages.findLastIndex(message => message.log_id <= read) + 1)
    .filter(message => message.uid !== uid && message.done_by !== uid && Number(message.msn_type) !== WITHDRAWN)
}

export const unreadOf = (chat: Chat, uid: number) => unreadMessages(chat, uid).length

/** Whether one of the unread messages calls the person. */
export const isCalled = (chat: Chat, uid: number) =>
  unreadMessages(chat, uid).some(({ at_all, at_user_ids }) => at_all || at_user_ids?.includes(uid))

export const lastLogIdOf = ({ messages }: Chat) => messages.at(-1)?.log_id ?? 0

export function markRead(chat: Chat, uid: number) {
  const reader = chat.members.get(uid)
  if (reader) reader.read_log_id = Math.max(reader.read_log_id, lastLogIdOf(chat))
}

/** Whether the person's list shows the conversation. */
export const isListed = (chat: Chat, uid: number) =>
  lastLogIdOf(chat) > (chat.members.get(uid)?.deleted_log_id ?? -1)

export const findMessage = ({ messages }: Chat, log_id: unknown) =>
  messages.findLast(message => message.log_id === Number(log_id))

/** Answers the numbers of those that were there. What answers them shows `words` in their place from now on. */
export function removeMessages({ messages }: Chat, isWanted: (message: Message) => boolean, words: string) {
  const removed = new Set<number>()
  for (let place = messages.length - 1; place >= 0; place--) {
    if (isWanted(messages[place]!)) removed.add(messages.splice(place, 1)[0]!.log_id)
  }
  for (const message of messages) {
    const { quote_log_id = 0 } = message
    if (removed.has(quote_log_id)) message.quote = { log_id: quote_log_id, msn_type: 1, plain_text: words }
  }
  return [...removed]
}

const stands: Record<number, string> = { 2: '[表情]', 3: '[图片]', 9: '[发布商品]', 10: '[发布求购]', 12: '[视频]', 100: '撤回了一条消息' }

/** The message in words, for answers and searches. */
export const plainText = ({ msn, msn_type }: Pick<Message, 'msn' | 'msn_type'>) =>
  stands[Number(msn_type)] ?? String(msn).replace(/\[emoji:[\w-]+\]/g, '[表情]').trim()
