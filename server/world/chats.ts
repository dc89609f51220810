export interface Message {
  /** Rises over all chats. */
  log_id: number
  /** Who wrote it; 0 is a merchant's service, or the server itself. */
  uid: number
  /** Exactly as it was sent: by this the sender's app knows its own message again. */
  msn: unknown
  msn_type: unknown
  send_time: number
  /** Drawn as a line between the messages. */
  is_system?: 1
  quote_log_id?: number
  at_all?: boolean
  at_user_ids?: number[]
}

export interface Reader {
  uid: number
  /** Everything up to this message has been read. */
  read_log_id: number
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

export function unreadOf({ messages, members }: Chat, uid: number) {
  const read = members.get(uid)?.read_log_id ?? Infinity
  let count = 0
  for (let place = messages.length - 1; place >= 0 && messages[place]!.log_id > read; place--) {
    if (messages[place]!.uid !== uid) count += 1
  }
  return count
}
