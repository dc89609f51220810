import { shallowReactive } from 'vue'
import type { MessageRecord } from '@/api/chats'
import type { MessageFrame } from '@/api/frames'
import { isSameChat } from '@/domain/messages/chat'
import type { Chat } from '@/domain/messages/chat'
import { chatOfMessage } from '@/domain/messages/chatOfMessage'
import { readMessage } from '@/domain/messages/message'
import type { Entry } from '@/domain/messages/message'
import type { Sender } from '@/domain/messages/sender'
import type { Line } from './line'
import type { RoomOptions } from './roomOptions'
import { addMessages, emptyTimeline } from './timeline/timeline'
import type { Timeline } from './timeline/timeline'

/**
 * An open conversation: what its parts know of one another. Each `use….ts` looks after one concern, reads here what it
 * needs and writes here what others may need; none of them knows another one.
 */
export interface Room extends Omit<RoomOptions, 'draft'> {
  /** A group that was opened by its number alone has the id 0 until its record is there. */
  chat: Chat
  readonly me: Sender
  readonly line: Line
  /** The page is in sight. */
  visible: boolean

  timeline: Timeline
  /** What the person takes back, as long as the others may still read it. */
  leaving: ReadonlySet<Entry['id']>
  /** What the members of a group are called, by their id. Whoever loads a list of them puts it here. */
  names: ReadonlyMap<string, string>
  /** How the newest page of the history is doing; the older ones come later. */
  history: 'loading' | 'failed' | 'there'
  /** Why it failed, in the server's words. */
  failure: string
  loadingOlder: boolean
  /** The last attempt to bring older messages came to nothing. */
  missesOlder: boolean
  /** The conversation is there from its first message. */
  isComplete: boolean
  /** What stands above the list is still loading, and will change its height. */
  headPending: boolean

  /** The message that somebody has looked for. */
  marked: number

  /** The list shows its end, and stays there when something comes. */
  following: boolean
  /** What others have written in a group since the reader left the end. */
  unseen: number

  /** Sends what the conversation is about, right before the person's first message. */
  opening: (() => void) | undefined

  /** Why the person is no member any more, and why a member may not write; empty when nothing is in the way. */
  removal: string
  mute: string
}

export const createRoom = ({ draft: _draft, ...options }: RoomOptions, me: Sender, line: Line): Room => shallowReactive({
  ...options,
  me,
  line,
  visible: true,
  timeline: emptyTimeline,
  leaving: new Set(),
  names: new Map(),
  history: 'loading',
  failure: '',
  loadingOlder: false,
  missesOlder: false,
  isComplete: false,
  headPending: false,
  marked: 0,
  following: true,
  unseen: 0,
  opening: undefined,
  removal: '',
  mute: '',
})

/** Not so for a group that was opened by its number, until its record is there. */
export const isKnown = ({ chat }: Room) => chat.kind !== 'group' || chat.group_id > 0

/**
 * Whether a message that has just arrived belongs here. The server's number counts, where both tell it. What doesn't say
 * where it belongs is never taken for one of the open chat.
 */
export function isAbout(room: Room, message: MessageFrame) {
  const { service_user_id } = message
  if (room.conversationId && service_user_id) return String(service_user_id) === String(room.conversationId)
  return isKnown(room) && isSameChat(chatOfMessage(message, room.me.id), room.chat)
}

/** What a page of history or a frame has brought. Answers the messages, known ones too. */
export function takeIn(room: Room, sources: readonly MessageRecord[]) {
  const messages = sources.map(source => readMessage(source, room.chat, room.me.id)).filter(message => message !== undefined)
  if (room.chat.kind !== 'group') room.conversationId = Number(sources[0]?.service_user_id || room.conversationId)
  room.timeline = addMessages(room.timeline, messages)
  return messages
}

/** How the room calls somebody. Lists of members arrive later than messages, so it is asked for when it is drawn. */
export const nameOf = ({ names }: Room, { id, name, memberName }: Sender) => memberName || names.get(String(id)) || name
