import type { Chat } from '@/domain/messages/chatFrames'
import { storage } from '@/platform/storage'
import type { Copy } from './timeline/message'

/** What the server doesn't have yet when a room closes or the phone puts the app away: it is there again next time. */
export interface Unsent {
  draft: string
  copies: Pick<Copy, 'type' | 'content' | 'time' | 'after'>[]
}

/** Goes when the person signs out. */
const KEY = 'chat_unsent'

/** One text for one conversation. */
export const nameOf = (chat: Chat) => JSON.stringify(Object.values(chat).map(String))

export const readUnsent = (chat: Chat): Unsent =>
  storage.getRecord<Record<string, Unsent>>(KEY)?.[nameOf(chat)] ?? { draft: '', copies: [] }

export function keepUnsent(chat: Chat, unsent: Unsent) {
  const { [nameOf(chat)]: _former, ...others } = storage.getRecord<Record<string, Unsent>>(KEY) ?? {}
  const isEmpty = !unsent.draft && !unsent.copies.length
  storage.set(KEY, isEmpty ? others : { ...others, [nameOf(chat)]: unsent })
}
