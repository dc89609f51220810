import { onScopeDispose, watch } from 'vue'
import { buildPresenceFrame } from '@/domain/messages/chatFrames'
import { useAppEvent } from '@/platform/events'
import { isAppInForeground } from '@/platform/lifecycle'
import type { Room } from './room'

/** Leaves the chat that the user has entered last. Undefined if they are in none. A page without a chat that covers it doesn't count as leaving. */
let leaveEnteredChat: (() => void) | undefined

/**
 * Tells the server which conversation is visible, and again after each reconnect. The server marks new messages there
 * as read, so it has to know when the user leaves.
 */
export function usePresence(room: Room) {
  const isEntered = () => leaveEnteredChat === leaveChat

  function enterChat() {
    if (isEntered()) return // the page above this one showed no chat
    leaveEnteredChat?.()
    leaveEnteredChat = leaveChat
    if (room.connection.isOpen()) sendStart()
    else room.connection.connect()
  }

  function sendStart() {
    const frame = buildPresenceFrame(room.chat, 'start', { chat_source: room.openedFrom })
    if (frame && room.connection.send(frame)) room.openedFrom = undefined // the server needs the source only once
  }

  function leaveChat() {
    leaveEnteredChat = undefined
    const frame = buildPresenceFrame(room.chat, 'end')
    if (frame && room.connection.isOpen()) room.connection.send(frame)
  }

  watch(() => room.visible, (visible) => { if (visible) enterChat() }, { immediate: true })
  // The user reads no messages while the app is in the background. On return, `visible` changes, which enters the chat again.
  watch(isAppInForeground, (inForeground) => { if (!inForeground && isEntered()) leaveChat() }, { flush: 'sync' })
  useAppEvent('socket_open', () => { if (isEntered()) sendStart() })
  onScopeDispose(() => { if (isEntered()) leaveChat() })
}
