import { emitAppEvent } from '@/platform/events'
import { closeLayers, topPage } from '@/platform/pages'
import { isSameChat } from './chat'
import type { Chat } from './chat'
import { leaveFirstMessage } from './firstMessage'
import { chatAt, openChat } from './openChat'

declare module '@/platform/events' {
  interface AppEvents {
    /** The private chat that is open already should focus its composer. */
    write_here: void
  }
}

/** Opens the private chat with a user, and sends `words` there. */
export function writeTo(uuid: string | number, words = '') {
  const chat: Chat = { kind: 'private', uuid }
  if (words) leaveFirstMessage(uuid, words)
  const page = topPage()
  if (page?.path !== '/pages/chat/customer_list/chat' || !isSameChat(chatAt(page.query), chat)) return openChat(chat)
  closeLayers(page)
  emitAppEvent('write_here')
}
