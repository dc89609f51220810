import { getChatRecord, getMerHistory } from '@/api/chats'
import type { MessageRecord } from '@/api/chats'
import { getGroupHistory } from '@/api/groupMessages'
import type { Chat } from '@/domain/messages/chat'
import { chatSocket } from '@/realtime/socket'
import type { OutgoingFrame } from '@/realtime/socket'

/** The room's connection to the server. Tests replace it. */
export interface ChatConnection {
  isOpen: () => boolean
  /** Returns whether the socket has taken the frame. Nothing is queued. */
  send: (frame: OutgoingFrame) => boolean
  /** Waits until the server has handled all frames sent so far. Resolves with false if the connection breaks first. */
  flush: () => Promise<boolean>
  connect: () => void
  /** Closes a connection that no longer responds, and opens a new one. */
  reconnect: () => void
  /**
   * Page 1 is the newest. Inside a page, the oldest message comes first. `beforeId` is the id of the oldest loaded
   * message. Only chats with customers use it.
   */
  loadPage: (chat: Chat, page: number, limit: number, beforeId?: number) => Promise<MessageRecord[]>
}

export const serverConnection: ChatConnection = {
  isOpen: () => chatSocket.isConnected,
  send: frame => chatSocket.send(frame),
  flush: () => chatSocket.flush(),
  connect: () => {
    void chatSocket.connect()
  },
  reconnect: () => {
    chatSocket.reconnect()
  },
  loadPage: async (chat, page, limit, beforeId) => (await fetchHistoryPage(chat, page, limit, beforeId)).data.list,
}

/** Merchant id in requests about private chats. */
export const NO_MERCHANT = 0

function fetchHistoryPage(chat: Chat, page: number, limit: number, beforeId?: number) {
  switch (chat.kind) {
    case 'group':
      return getGroupHistory(chat.group_id, page, limit)
    case 'private':
      return getChatRecord(NO_MERCHANT, { uuid: chat.uuid, page, limit })
    case 'service':
      return getChatRecord(chat.mer_id, { uuid: 0, page, limit }) // 0: the merchant's service is no user
    case 'customer':
      // The user serves them for the merchant.
      return getMerHistory(chat.uid, chat.mer_id, { page, limit, last_id: beforeId })
  }
}
