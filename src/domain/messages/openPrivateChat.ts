import { emitAppEvent } from '@/platform/events'
import { closeLayersOf, topPage } from '@/platform/pages'
import { isSameChat } from './chat'
import type { Chat } from './chat'
import { storeFirstMessage } from './firstMessage'
import { getChatFromQuery, openChat } from './openChat'

declare module '@/platform/events' {
  interface AppEvents {
    /** The private chat that is open already should focus its composer. */
    write_here: void
  }
}

/** Opens the private chat with a user, and sends `firstMessage` there. */
export function openPrivateChat(uuid: string | number, firstMessage = '') {
  const chat: Chat = { kind: 'private', uuid }
  if (firstMessage) storeFirstMessage(uuid, firstMessage)
  const page = topPage()
  if (page?.path !== '/pages/chat/customer_list/chat' || !isSameChat(getChatFromQuery(page.query), chat)) return openChat(chat)
  closeLayersOf(page)
  emitAppEvent('write_here')
}
