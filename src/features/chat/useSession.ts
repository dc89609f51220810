import { onScopeDispose } from 'vue'
import { buildPresenceFrame } from '@/domain/messages/chatFrames'
import { useAppEvent } from '@/platform/events'
import type { Room } from './room'

/** Tells the server that the person looks at this conversation, on every new line again, and that they leave it. */
export function useSession(room: Room) {
  function start() {
    const frame = buildPresenceFrame(room.chat, 'start', { chat_source: room.source })
    if (frame && room.line.send(frame)) room.source = undefined // told once
  }

  if (room.line.isOpen()) start()
  else room.line.connect()
  useAppEvent('socket_open', start)

  onScopeDispose(() => {
    const frame = buildPresenceFrame(room.chat, 'end')
    if (frame && room.line.isOpen()) room.line.send(frame)
  })
}
