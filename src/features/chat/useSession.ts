import { onScopeDispose, watch } from 'vue'
import { buildPresenceFrame } from '@/domain/messages/chatFrames'
import { useAppEvent } from '@/platform/events'
import { appInFront } from '@/platform/lifecycle'
import type { Room } from './room'

/** Leaves the conversation that the server takes for the visible one. */
let leaveCurrent: (() => void) | undefined

/**
 * Tells the server which conversation is visible, and again after each reconnect. The server marks new messages there
 * as read, so it has to know when the user leaves.
 */
export function useSession(room: Room) {
  function enter() {
    if (leaveCurrent === leave) return // the conversation was covered by a page of another kind
    leaveCurrent?.()
    leaveCurrent = leave
    if (room.line.isOpen()) start()
    else room.line.connect()
  }

  function start() {
    const frame = buildPresenceFrame(room.chat, 'start', { chat_source: room.source })
    if (frame && room.line.send(frame)) room.source = undefined // the server needs it only once
  }

  function leave() {
    leaveCurrent = undefined
    const frame = buildPresenceFrame(room.chat, 'end')
    if (frame && room.line.isOpen()) room.line.send(frame)
  }

  watch(() => room.visible, (visible) => { if (visible) enter() }, { immediate: true })
  // Messages aren't read while the app is in the background. On return, `visible` enters again.
  watch(appInFront, (inFront) => { if (!inFront && leaveCurrent === leave) leave() }, { flush: 'sync' })
  useAppEvent('socket_open', () => { if (leaveCurrent === leave) start() })
  onScopeDispose(() => { if (leaveCurrent === leave) leave() })
}
