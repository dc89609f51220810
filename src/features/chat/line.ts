import { getChatRecord, getMerHistory } from '@/api/chats'
import type { MessageRecord } from '@/api/chats'
import { getGroupHistory } from '@/api/groupMessages'
import type { Chat } from '@/domain/messages/chat'
import { chatSocket } from '@/realtime/socket'
import type { OutgoingFrame } from '@/realtime/socket'

/** The room's connection to the server. Tests replace it. */
export interface Line {
  isOpen: () => boolean
  /** Returns whether the socket has taken the frame. Nothing is queued. */
  send: (frame: OutgoingFrame) => boolean
  /** Resolves with true once the server has handled all frames sent so far. */
  flush: () => Promise<boolean>
  connect: () => void
  /** Replaces a connection that no longer responds. */
  renew: () => void
  /**
   * Page 1 is the newest. Inside a page, the oldest message comes first. `before` is the id of the oldest loaded
   * message.
   */
  loadPage: (chat: Chat, page: number, limit: number, before?: number) => Promise<MessageRecord[]>
}

export const serverLine: Line = {
  isOpen: () => chatSocket.isConnected,
  send: frame => chatSocket.send(frame),
  flush: () => chatSocket.flush(),
  connect: () => { void chatSocket.connect() },
  renew: () => { chatSocket.reconnect() },
  loadPage: async (chat, page, limit, before) => (await fetchHistoryPage(chat, page, limit, before)).data.list,
}

function fetchHistoryPage(chat: Chat, page: number, limit: number, before?: number) {
  switch (chat.kind) {
    case 'group': return getGroupHistory(chat.group_id, page, limit)
    case 'private': return getChatRecord(0, { uuid: chat.uuid, page, limit })
    case 'service': return getChatRecord(chat.mer_id, { uuid: 0, page, limit })
    case 'customer': return getMerHistory(chat.uid, chat.mer_id, { page, limit, last_id: before })
  }
}
