import { getChatRecord, getMerHistory } from '@/api/chats'
import type { MessageRecord } from '@/api/chats'
import { getGroupHistory } from '@/api/groupMessages'
import type { Chat } from '@/domain/messages/chat'
import { chatSocket } from '@/realtime/socket'
import type { OutgoingFrame } from '@/realtime/socket'

/** What a room has of the server; a test has another one. */
export interface Line {
  isOpen: () => boolean
  /** Answers whether the frame went out. Nothing is kept for later. */
  send: (frame: OutgoingFrame) => boolean
  /** Answers true once the server has taken all that went out until now. */
  settle: () => Promise<boolean>
  connect: () => void
  /** For a line that has fallen silent. */
  renew: () => void
  /** Page 1 is the newest; inside a page the oldest message comes first. `before` is the oldest message that is known. */
  loadPage: (chat: Chat, page: number, limit: number, before?: number) => Promise<MessageRecord[]>
}

export const serverLine: Line = {
  isOpen: () => chatSocket.isConnected,
  send: frame => chatSocket.send(frame),
  settle: () => chatSocket.settle(),
  connect: () => { void chatSocket.connect() },
  renew: () => { chatSocket.reconnect() },
  loadPage: async (chat, page, limit, before) => (await askForPage(chat, page, limit, before)).data.list,
}

function askForPage(chat: Chat, page: number, limit: number, before?: number) {
  switch (chat.kind) {
    case 'group': return getGroupHistory(chat.group_id, page, limit)
    case 'private': return getChatRecord(0, { uuid: chat.uuid, page, limit })
    case 'service': return getChatRecord(chat.mer_id, { uuid: 0, page, limit })
    case 'customer': return getMerHistory(chat.uid, chat.mer_id, { page, limit, last_id: before })
  }
}
