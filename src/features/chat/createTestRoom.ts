import type { ChatConnection } from './chatConnection'
import { createRoom } from './room'
import { readRoomOptions } from './roomOptions'

/** For unit tests: accepts all frames, and has no messages. */
export const silentConnection: ChatConnection = {
  isOpen: () => true,
  send: () => true,
  flush: async () => true,
  connect: () => {},
  reconnect: () => {},
  loadPage: async () => [],
}

/** For unit tests: the room that a page with this query opens. `me` is the user's id. */
export const createTestRoom = (query: object, connection: Partial<ChatConnection> = {}, me = 7) =>
  createRoom(readRoomOptions({ ...query }), { id: me, name: '', avatar: '' }, { ...silentConnection, ...connection })
