import type { Id } from '@/api/parameters'

/** It waits here and doesn't travel in the address: that could come from anybody, and would speak for the person. */
let waiting: { uuid: string, text: string } | undefined

/** For a screen that opens a private chat with a first text, which is sent as soon as the chat is open. */
export function leaveFirstMessage(uuid: Id, text: string) {
  waiting = { uuid: String(uuid), text }
}

/** Answers the text once, and only to the chat that it is for. */
export function takeFirstMessage(uuid: Id) {
  const taken = waiting
  waiting = undefined
  return taken?.uuid === String(uuid) ? taken.text.trim() : ''
}
