import { emitAppEvent } from '@/platform/events'
import { closeLayers, topPage } from '@/platform/pages'
import { isSameChat } from './chat'
import type { Chat } from './chat'
import { storeFirstMessage } from './firstMessage'
import { chatAt, openChat } from './openChat'

declare module '@/platform/events' {
  interface AppEvents {
    /** The private chat that is open already should focus its composer. */
    write_here: void
  }
}

/** Opens the private chat with a user, and sends `firstMessage` there. */
export function writeTo(uuid: string | number, firstMessage = '') {
  const chat: Chat = { kind: 'private', uuid }
  if (firstMessage) storeFirstMessage(uuid, firstMessage)
  const page = topPage()
  if (page?.path !== '/pages/chat/customer_list/chat' || !isSameChat(chatAt(page.query), chat)) return openChat(chat)
  closeLayers(page)
  emitAppEvent('write_here')
}
