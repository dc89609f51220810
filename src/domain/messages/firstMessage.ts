import type { Id } from '@/api/parameters'
import { useAppStore } from '@/session/store'

/**
 * Kept in memory and not in the page's address: anyone can write an address, which could then send messages in the
 * user's name.
 */
let storedMessage: { uuid: string; text: string; author: Id | null } | undefined

/** Stores a first message for the private chat with the user `uuid`. The chat sends it when it opens. */
export function storeFirstMessage(uuid: Id, text: string) {
  storedMessage = { uuid: String(uuid), text, author: useAppStore().uid }
}

/** Returns the message once, and only to its chat. It is dropped when another user has signed in meanwhile. */
export function consumeFirstMessage(uuid: Id) {
  const message = storedMessage
  storedMessage = undefined
  if (message?.uuid !== String(uuid)) return ''
  const { author, text } = message
  const isSameUser = !author || String(author) === String(useAppStore().uid) // without an id: a visitor, who has signed in
  return isSameUser ? text.trim() : ''
}
