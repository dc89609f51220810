import { onScopeDispose, watch } from 'vue'
import { buildPresenceFrame } from '@/domain/messages/chatFrames'
import { useAppEvent } from '@/platform/events'
import { appInFront } from '@/platform/lifecycle'
import type { Room } from './room'

/** Leaves the one conversation that the person looks at, as far as the server knows. */
let leaveCurrent: (() => void) | undefined

/**
 * Tells the server that the person looks at this conversation, on every new line again, and that they leave it: for
 * good, or for another one that opens over it. Without that, what comes here meanwhile would count as read.
 */
export function useSession(room: Room) {
  function enter() {
    if (leaveCurrent === leave) return // something else than a conversation lay over it
    leaveCurrent?.()
    leaveCurrent = leave
    if (room.line.isOpen()) start()
    else room.line.connect()
  }

  function start() {
    const frame = buildPresenceFrame(room.chat, 'start', { chat_source: room.source })
    if (frame && room.line.send(frame)) room.source = undefined // told once
  }

  function leave() {
    leaveCurrent = undefined
    const frame = buildPresenceFrame(room.chat, 'end')
    if (frame && room.line.isOpen()) room.line.send(frame)
  }

  watch(() => room.visible, (visible) => { if (visible) enter() }, { immediate: true })
  // Nobody sees what comes while the app is behind another one. `visible` brings the person back.
  watch(appInFront, (inFront) => { if (!inFront && leaveCurrent === leave) leave() }, { flush: 'sync' })
  useAppEvent('socket_open', () => { if (leaveCurrent === leave) start() })
  onScopeDispose(() => { if (leaveCurrent === leave) leave() })
}
