import { emitAppEvent } from '@/platform/events'
import { closeLayers, topPage } from '@/platform/pages'
import { isSameChat } from './chat'
import type { Chat } from './chat'
import { leaveFirstMessage } from './firstMessage'
import { chatAt, openChat } from './openChat'

declare module '@/platform/events' {
  interface AppEvents {
    /** Somebody wants to write in the private chat that is open already. */
    write_here: void
  }
}

/** Opens the private chat with somebody, and says the first words there. */
export function writeTo(uuid: string | number, words = '') {
  const chat: Chat = { kind: 'private', uuid }
  if (words) leaveFirstMessage(uuid, words)
  const page = topPage()
  if (page?.path !== '/pages/chat/customer_list/chat' || !isSameChat(chatAt(page.query), chat)) return openChat(chat)
  closeLayers(page)
  emitAppEvent('write_here')
}
