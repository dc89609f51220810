import { emitAppEvent } from '@/platform/events'
import { closeLayersOf, topPage } from '@/platform/pages'
import type { Chat } from './chat'
import { storeFirstMessage } from './firstMessage'
import { openChat, showsChat } from './openChat'

declare module '@/platform/events' {
  interface AppEvents {
    /** The private chat on the top page sends the stored first message, or focuses its composer. */
    write_here: void
  }
}

/**
 * Opens the private chat with a user, and sends `firstMessage` there. If the chat is the top page already, no other
 * page opens.
 */
export function openPrivateChat(uuid: string | number, firstMessage = '') {
  const chat: Chat = { kind: 'private', uuid }
  if (firstMessage) storeFirstMessage(uuid, firstMessage)
  const page = topPage()
  if (!page || !showsChat(page, chat)) return openChat(chat)
  closeLayersOf(page)
  emitAppEvent('write_here')
}
