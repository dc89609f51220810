import { randomBytes } from 'node:crypto'
import type { Chat, Conversation, Message } from './chats'
import type { Person } from './people'
import { seedChats, seedGroupTags, seedQuickReplies } from './seed/chats'
import { seedConfig } from './seed/config'
import { seedContacts } from './seed/contacts'
import { seedFeedback } from './seed/feedback'
import { seedNotices, seedQuoteNotices } from './seed/notices'
import { knownUids, seedFollows, seedPasswordHash, seedPeople } from './seed/people'
import { leadTo } from './time'

export type { Person } from './people'

const LOGIN_LASTS = 7 * 86400
const TICKET_LASTS = 300

/** Everything that the server knows, in memory. All times are seconds since 1970. */
export class World {
  /** How far the server's clock is ahead. */
  clockLead = leadTo()
  /** Seeds that belong together count from here, also those that are read later. */
  readonly begun = this.now()

  readonly people = seedPeople()
  /** Has a phone, and no account yet. */
  readonly visitor = { phone: '13912345678', nickname: '苏念' }
  readonly passwords = new Map([...knownUids.values()].map(uid => [uid, seedPasswordHash]))
  readonly logins = new Map<string, { uid: number, until: number }>()
  /** By phone number. */
  readonly smsCodes = new Map<string, { code: string, sent: number, tries: number }>()
  /** Logins with WeChat and Apple: whose they are. */
  readonly providers = new Map<string, number>()
  readonly tickets = new Map<string, { purpose: string, value: unknown, until: number }>()
  readonly uploads = new Map<string, { type: string, bytes: Uint8Array<ArrayBuffer> }>()

  /** What the families keep for themselves, by their keys; see `state.ts`. */
  readonly states = new Map<string, unknown>()

  /** Phones that can get notifications, by installation, and whose they are. */
  readonly phones = new Map<string, { push_token: string, uid?: number }>()

  /** The operators' switches and texts. */
  readonly config = seedConfig()
  readonly release = { version: '1.0.82', url: '' }

  readonly follows = seedFollows(this.now())
  readonly contacts = seedContacts()
  readonly feedback = seedFeedback(this.now())
  readonly notices = seedNotices(this.now())
  /** By uid. */
  readonly quoteNotices = seedQuoteNotices(this.now())
  readonly quickReplies = seedQuickReplies()

  /** The private chat that somebody looks at, by the phone's line: what comes there is read at once. */
  readonly openChats = new Map<object, { chat: Chat, uid: number }>()
  readonly groupTags = seedGroupTags()
  readonly groups
  readonly conversations
  readonly merchants
  lastLogId
  private lastNumber = 100_000

  constructor() {
    const chats = seedChats(this.begun)
    this.groups = chats.groups
    this.conversations = chats.conversations
    this.merchants = chats.merchants
    this.lastLogId = chats.lastLogId
  }

  now() {
    return Math.floor(Date.now() / 1000) + this.clockLead
  }

  /** For something new. It was never given out before: what hung on a deleted thing would come back with the next one. */
  newNumber() {
    return ++this.lastNumber
  }

  /** By name, for seeds and tests: `world.person('何以川')`. Whoever has taken another name is still known by the first one. */
  person(nickname: string) {
    const known = this.people.get(knownUids.get(nickname) ?? 0)
    if (known) return known
    for (const person of this.people.values()) if (person.nickname === nickname) return person
    throw new Error(`Nobody is called ${nickname}`)
  }

  signIn(person: Person) {
    const token = randomBytes(24).toString('hex')
    const until = this.now() + LOGIN_LASTS
    this.logins.set(token, { uid: person.uid, until })
    return { token, exp: LOGIN_LASTS, expires_time: until, user: { ...person } }
  }

  /** The signed-in person, unless the login is over. */
  whoHolds(token: string) {
    const login = this.logins.get(token)
    return login && login.until > this.now() ? this.people.get(login.uid) : undefined
  }

  /** Everywhere, or everywhere else. */
  signOut(uid: number, here?: string) {
    for (const [token, login] of this.logins) if (login.uid === uid && token !== here) this.logins.delete(token)
  }

  /** A key that opens one thing, once, for a few minutes. */
  issue(purpose: string, value: unknown = true) {
    const key = randomBytes(16).toString('hex')
    this.tickets.set(key, { purpose, value, until: this.now() + TICKET_LASTS })
    return key
  }

  /** What the key was issued for; afterwards it is worth nothing. */
  redeem(purpose: string, key: unknown) {
    const ticket = this.tickets.get(String(key))
    if (ticket?.purpose !== purpose) return undefined
    this.tickets.delete(String(key))
    return ticket.until > this.now() ? ticket.value : undefined
  }

  /** By id, or by the public number of links and posters. */
  findGroup({ group_id, group_number }: { group_id?: unknown, group_number?: unknown }) {
    if (group_id) return this.groups.get(Number(group_id))
    for (const group of this.groups.values()) if (group.profile.group_number === String(group_number)) return group
  }

  /** The private chat of two people; it begins when somebody looks for it. */
  privateChat(one: number, other: number) {
    return this.conversations.find(({ mer_id, members }) => mer_id === undefined && members.has(one) && members.has(other))
      ?? this.begin([one, other])
  }

  /** A person's chat with a merchant's service. */
  serviceChat(uid: number, mer_id: number) {
    return this.conversations.find(chat => chat.mer_id === mer_id && chat.members.has(uid)) ?? this.begin([uid], mer_id)
  }

  private begin(uids: number[], mer_id?: number) {
    const chat: Conversation = {
      service_user_id: Math.max(0, ...this.conversations.map(other => other.service_user_id)) + 1,
      mer_id,
      messages: [],
      members: new Map(uids.map(uid => [uid, { uid, read_log_id: this.lastLogId }])),
    }
    this.conversations.push(chat)
    return chat
  }

  /** Puts a message into a chat; its author has read everything. */
  write(chat: Chat, message: Omit<Message, 'log_id' | 'send_time'>): Message {
    const written = { ...message, log_id: ++this.lastLogId, send_time: this.now() }
    chat.messages.push(written)
    const author = chat.members.get(message.uid)
    if (author) author.read_log_id = written.log_id
    return written
  }
}
