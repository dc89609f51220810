import type { Id } from '@/api/parameters'
import { useAppStore } from '@/session/store'

/** It waits here and doesn't travel in the address: that could come from anybody, and would speak for the person. */
let waiting: { uuid: string, text: string, author: Id | null } | undefined

/** For a screen that opens a private chat with a first text, which is sent as soon as the chat is open. */
export function leaveFirstMessage(uuid: Id, text: string) {
  waiting = { uuid: String(uuid), text, author: useAppStore().uid }
}

/** Answers the text once, and only to the chat that it is for. Who had to sign in first may be somebody else. */
export function takeFirstMessage(uuid: Id) {
  const taken = waiting
  waiting = undefined
  return taken?.uuid === String(uuid) && (!taken.author || String(taken.author) === String(useAppStore().uid)) ? taken.text.trim() : ''
}
