import { onScopeDispose, watch } from 'vue'
import { buildPresenceFrame } from '@/domain/messages/chatFrames'
import { useAppEvent } from '@/platform/events'
import type { Room } from './room'

/** Leaves the chat that the user has entered last. Undefined if they are in none. */
let leaveEnteredChat: (() => void) | undefined

/**
 * Tells the server which conversation is visible, and again after each reconnect. The server marks new messages there
 * as read, so it has to know when the user leaves.
 */
export function usePresence(room: Room) {
  const isEntered = () => leaveEnteredChat === leaveChat

  function enterChat() {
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

  // At once, because the phone may stop the app in the background.
  watch(
    () => room.visible,
    visible => {
      if (visible) enterChat()
      else if (isEntered()) leaveChat()
    },
    { immediate: true, flush: 'sync' },
  )
  useAppEvent('socket_open', () => {
    if (isEntered()) sendStart()
  })
  onScopeDispose(() => {
    if (isEntered()) leaveChat()
  })
}
