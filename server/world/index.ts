import { randomBytes } from 'node:crypto'
import type { Chat, Conversation, Message } from './chats'
import type { Person } from './people'
import { seedChats, seedGroupTags, seedQuickReplies } from './seed/chats'
import { seedConfig } from './seed/config'
import { seedContacts } from './seed/contacts'
import { seedFeedback } from './seed/feedback'
import { seedNotices, seedQuoteNotices } from './seed/notices'
import { uidByName, seedFollows, seedPasswordHash, seedPeople } from './seed/people'
import { getClockOffset } from './time'

export type { Person } from './people'

const LOGIN_TTL_SECONDS = 7 * 86400
const TICKET_TTL_SECONDS = 300

/** All data of the server, in memory. Times are in seconds since 1970. */
export class World {
  /** Seconds that the server's clock is ahead of the real time. */
  clockOffset = getClockOffset()
  /**
   * Start time. `worldState` creates some data only when it is first read. Its seeds can count from this time, so that
   * their data fits the rest.
   */
  readonly startedAt = this.now()

  readonly people = seedPeople()
  /** Can sign up: this phone number has no account yet. */
  readonly visitor = { phone: '13912345678', nickname: '苏念' }
  /** User id → hash. */
  readonly passwords = new Map([...uidByName.values()].map(uid => [uid, seedPasswordHash]))
  /** By token. */
  readonly logins = new Map<string, { uid: number; until: number }>()
  /** Phone number → code. */
  readonly smsCodes = new Map<string, { code: string; sentAt: number; tries: number }>()
  /** WeChat or Apple login → user id. */
  readonly userIdByProvider = new Map<string, number>()
  /** Keys that can be used once, such as the proof of a solved captcha. */
  readonly tickets = new Map<string, { purpose: string; value: unknown; until: number }>()
  /** Path → file. */
  readonly uploads = new Map<string, { type: string; bytes: Uint8Array<ArrayBuffer> }>()

  /** Data of each family, by key. `worldState` reads and creates it. */
  readonly states = new Map<string, unknown>()

  /** Installation id → device for push notifications. */
  readonly devices = new Map<string, { push_token: string; uid?: number }>()

  /** Remote configuration. */
  readonly config = seedConfig()
  /** The newest version of the app. */
  readonly release = { version: '1.0.82', url: '' }

  readonly follows = seedFollows(this.now())
  readonly contacts = seedContacts()
  readonly feedback = seedFeedback(this.now())
  readonly notices = seedNotices(this.now())
  /** By user id. */
  readonly quoteNotices = seedQuoteNotices(this.now())
  readonly quickReplies = seedQuickReplies()

  /** Open private chats by connection. New messages in them are marked as read immediately. */
  readonly openChats = new Map<object, { chat: Chat; uid: number }>()
  readonly groupTags = seedGroupTags()
  readonly groups
  readonly conversations
  readonly merchants
  /** Id of the latest message in all chats. */
  lastLogId
  private lastId = 100_000 // above the ids in the seeds

  constructor() {
    const chats = seedChats(this.startedAt)
    this.groups = chats.groups
    this.conversations = chats.conversations
    this.merchants = chats.merchants
    this.lastLogId = chats.lastLogId
  }

  now() {
    return Math.floor(Date.now() / 1000) + this.clockOffset
  }

  /** A new id. Ids are never reused: a new record would inherit the data of a deleted one. */
  createId() {
    return ++this.lastId
  }

  /**
   * Finds a user by name, for seeds and tests: `world.person('何以川')`. The original names keep working after a
   * change.
   */
  person(nickname: string) {
    const seededUser = this.people.get(uidByName.get(nickname) ?? 0)
    if (seededUser) return seededUser
    for (const person of this.people.values()) if (person.nickname === nickname) return person
    throw new Error(`No user is called ${nickname}`)
  }

  signIn(person: Person) {
    const token = randomBytes(24).toString('hex')
    const until = this.now() + LOGIN_TTL_SECONDS
    this.logins.set(token, { uid: person.uid, until })
    return { token, exp: LOGIN_TTL_SECONDS, expires_time: until, user: { ...person } }
  }

  /** The user with this login token, unless it has expired. */
  findUserByToken(token: string) {
    const login = this.logins.get(token)
    return login && login.until > this.now() ? this.people.get(login.uid) : undefined
  }

  /** Signs out all devices, except the one with the token `exceptToken`. */
  signOut(uid: number, exceptToken?: string) {
    for (const [token, login] of this.logins) if (login.uid === uid && token !== exceptToken) this.logins.delete(token)
  }

  /** Creates a key that can be used once within a few minutes. */
  issueTicket(purpose: string, value: unknown = true) {
    const key = randomBytes(16).toString('hex')
    this.tickets.set(key, { purpose, value, until: this.now() + TICKET_TTL_SECONDS })
    return key
  }

  /** Returns the value of a key, and invalidates the key. */
  redeemTicket(purpose: string, key: unknown) {
    const ticket = this.tickets.get(String(key))
    if (ticket?.purpose !== purpose) return undefined
    this.tickets.delete(String(key))
    return ticket.until > this.now() ? ticket.value : undefined
  }

  /** By id or public number. */
  findGroup({ group_id, group_number }: { group_id?: unknown; group_number?: unknown }) {
    if (group_id) return this.groups.get(Number(group_id))
    for (const group of this.groups.values()) if (group.profile.group_number === String(group_number)) return group
  }

  /** The private chat of two users. Creates it if necessary. */
  privateChat(one: number, other: number) {
    return (
      this.conversations.find(
        ({ mer_id, members }) => mer_id === undefined && members.has(one) && members.has(other),
      ) ?? this.createConversation([one, other])
    )
  }

  /** A user's chat with a merchant. Creates it if necessary. */
  serviceChat(uid: number, mer_id: number) {
    return (
      this.conversations.find(chat => chat.mer_id === mer_id && chat.members.has(uid)) ??
      this.createConversation([uid], mer_id)
    )
  }

  private createConversation(uids: number[], mer_id?: number) {
    const chat: Conversation = {
      service_user_id: Math.max(0, ...this.conversations.map(other => other.service_user_id)) + 1,
      mer_id,
      messages: [],
      members: new Map(uids.map(uid => [uid, { uid, read_log_id: this.lastLogId }])),
    }
    this.conversations.push(chat)
    return chat
  }

  /** Adds a message to a chat, and marks the chat as read for its author. */
  addMessage(chat: Chat, message: Omit<Message, 'log_id' | 'send_time'>): Message {
    const newMessage = { ...message, log_id: ++this.lastLogId, send_time: this.now() }
    chat.messages.push(newMessage)
    const author = chat.members.get(message.uid)
    if (author) author.read_log_id = newMessage.log_id
    return newMessage
  }
}
