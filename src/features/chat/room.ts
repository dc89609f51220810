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
 * The shared state of an open conversation. Each `use….ts` handles one concern: it reads and writes this state, and
 * imports none of the others.
 */
export interface Room extends Omit<RoomOptions, 'draft'> {
  /** The `group_id` is 0 until the record of a group that was opened by its public number is loaded. */
  chat: Chat
  readonly me: Sender
  readonly line: Line
  /** Whether the page is visible. */
  visible: boolean

  timeline: Timeline
  /** Messages whose withdrawal is pending. */
  leaving: ReadonlySet<Entry['id']>
  /** Names of the group's members by user id, filled by every list of members that is loaded. */
  names: ReadonlyMap<string, string>
  /** Their avatars by user id, changed just before `names`. */
  faces: ReadonlyMap<string, string>
  /** State of the newest page; see `loadingOlder` for the others. */
  history: 'loading' | 'failed' | 'loaded'
  /** Error message of the server. */
  failure: string
  loadingOlder: boolean
  /** The last request for older messages has failed. */
  missesOlder: boolean
  /** The first message of the conversation is loaded. */
  isComplete: boolean
  /** A part above the list is still loading and will change its height. */
  headPending: boolean

  /** Id of the message that a search has found. */
  marked: number

  /** The list is scrolled to its end, and stays there when a message arrives. */
  following: boolean
  /** Number of messages by others in a group since the reader has scrolled up. */
  unseen: number

  /** Sends the card that the chat is about. Runs before the user's first message. */
  opening: (() => void) | undefined

  /** Why the user is no longer a member. Empty for members. */
  removal: string
  /** Why a member may not write. Empty if they may. */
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
  faces: new Map(),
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

/** False for a group that was opened by its public number, until its record is loaded. */
export const isKnown = ({ chat }: Room) => chat.kind !== 'group' || chat.group_id > 0

/**
 * Whether a new message belongs to this room. The server's conversation id decides if both have one. A message without
 * any id is never taken for one of this room.
 */
export function isAbout(room: Room, message: MessageFrame) {
  const { service_user_id } = message
  if (room.conversationId && service_user_id) return String(service_user_id) === String(room.conversationId)
  return isKnown(room) && isSameChat(chatOfMessage(message, room.me.id), room.chat)
}

/** Adds messages from a page of the history or a frame. Returns them, including known ones. */
export function takeIn(room: Room, sources: readonly MessageRecord[]) {
  const messages = sources.map(source => readMessage(source, room.chat, room.me.id)).filter(message => message !== undefined)
  if (room.chat.kind !== 'group') room.conversationId = Number(sources[0]?.service_user_id || room.conversationId)
  room.timeline = addMessages(room.timeline, messages)
  return messages
}

/** Lists of members load after the messages, so the name is read at each rendering. */
export const nameOf = ({ names }: Room, { id, name, memberName }: Sender) => memberName || names.get(String(id)) || name
export const faceOf = ({ faces }: Room, { id, avatar }: Sender) => avatar || faces.get(String(id))
