import { isCopy } from '@/domain/messages/message'
import type { Copy, Entry, Message } from '@/domain/messages/message'
import { WITHDRAWN } from '@/domain/messages/content'
import { findCopy } from './echoes'

/**
 * New values for some fields, or a function that gets the current message and returns them. `undefined` changes
 * nothing.
 */
type Change = Partial<Message> | ((message: Message) => Partial<Message> | undefined)

/**
 * The messages of a conversation in the server's order, without duplicates. Sent messages without an echo stand at the
 * end; undelivered ones stay where they were when the sending failed. All functions here are pure: they return a new
 * timeline, or the same one if nothing has changed.
 */
export interface Timeline {
  readonly entries: readonly Entry[]
  /** Changes for messages that aren't loaded yet, by id. The history may return an older state of them. */
  readonly changes: ReadonlyMap<number, readonly Change[]>
  /** Deleted and withdrawn messages: by id, the text that replaces them in quotes. */
  readonly gone: ReadonlyMap<string, string>
}

export const emptyTimeline: Timeline = { entries: [], changes: new Map(), gone: new Map() }

export const ANSWERED_WITHDRAWN = '引用的消息已撤回'
export const ANSWERED_DELETED = '引用的消息已删除'

/**
 * Adds messages from frames and from the history, in any order and known ones too. A newer state of a message replaces
 * the older one.
 */
export function addMessages(timeline: Timeline, incoming: readonly Message[]): Timeline {
  const entries = [...timeline.entries]
  const changes = new Map(timeline.changes)
  let isNew = false
  for (const message of incoming) {
    if (timeline.gone.get(message.key) === ANSWERED_DELETED) continue // it was deleted before it arrived
    const before = entries.findLastIndex(entry => entry.id !== undefined && entry.id <= message.id)
    const existing = entries[before]
    if (existing?.id === message.id) {
      if (isNewer(message, existing)) entries[before] = { ...message, key: existing.key, preview: existing.preview }
      else if (hasNewQuoteText(message, existing, timeline)) entries[before] = { ...existing, answered: message.answered }
      else continue
    } else {
      const copy = findCopy(entries, message)
      const { key, preview } = copy < 0 ? message : entries.splice(copy, 1)[0]!
      const index = findIndexAfter(entries, copy >= 0 && copy < before ? before - 1 : before, message)
      entries.splice(index, 0, (changes.get(message.id) ?? []).reduce(applyChange, { ...message, key, preview }))
      changes.delete(message.id)
    }
    isNew = true
  }
  const withdrawn = incoming.filter(({ kind }) => kind === 'withdrawn')
  return isNew ? replaceQuotedTexts({ ...timeline, entries, changes }, withdrawn.map(({ key, content }) => [content || key, ANSWERED_WITHDRAWN])) : timeline
}

const isNewer = (message: Message, existing: Message) => existing.kind !== 'withdrawn' && (message.kind === 'withdrawn' || message.revision > existing.revision)

/** The server replaces the text of a quoted message that was deleted. */
const hasNewQuoteText = ({ answered }: Message, existing: Message, { gone }: Timeline) =>
  answered !== undefined && existing.answered !== undefined && answered.text !== existing.answered.text && !gone.has(String(answered.id))

/** Replaces the text of deleted messages in all quotes. */
function replaceQuotedTexts(timeline: Timeline, added: Iterable<[string, string]>): Timeline {
  const gone = new Map([...timeline.gone, ...added])
  if (!gone.size) return timeline
  const entries = timeline.entries.map((entry) => {
    const { id, text } = entry.answered ?? {}
    const replacement = gone.get(String(id))
    return !replacement || replacement === text ? entry : { ...entry, answered: { id: id!, name: '', type: 0, text: replacement, picture: '', source: {} } }
  })
  return { ...timeline, entries, gone }
}

/** Also after undelivered messages that were written earlier. */
function findIndexAfter(entries: readonly Entry[], before: number, { id, time }: Message) {
  let index = before + 1
  while (isOlderCopy(entries[index], id, time)) index += 1
  return index
}

/** A message that was written before the history had loaded is compared by its time. */
const isOlderCopy = (entry: Entry | undefined, id: number, time: number) =>
  entry !== undefined && isCopy(entry) && entry.undelivered && (entry.behind ? entry.behind < id : entry.time < time)

const applyChange = (message: Message, change: Change): Message =>
  ({ ...message, ...typeof change === 'function' ? change(message) : change })

/**
 * Stored changes for each message that isn't loaded yet. Each has the full new state, so the last few are enough, even
 * out of order.
 */
const WAITING = 4

/** Changes a message. If it isn't loaded yet, the change is applied when it arrives. */
export function updateMessage(timeline: Timeline, id: unknown, change: Change): Timeline {
  const number = Number(id)
  if (!(number > 0)) return timeline
  const index = timeline.entries.findIndex(entry => entry.id === number)
  if (index < 0) {
    const waiting = [...timeline.changes.get(number) ?? [], change].slice(-WAITING)
    return { ...timeline, changes: new Map(timeline.changes).set(number, waiting) }
  }
  const message = timeline.entries[index] as Message
  const next = applyChange(message, change)
  return { ...timeline, entries: timeline.entries.with(index, next) }
}

/** A message by another user, not a notice. */
export const countsAsUnread = ({ id, own, event, kind }: Entry) => id !== undefined && !own && !event && kind !== 'withdrawn'

export const newestId = ({ entries }: Pick<Timeline, 'entries'>) => entries.findLast(({ id }) => id !== undefined)?.id ?? 0

export function addCopy(timeline: Timeline, copy: Omit<Copy, 'behind' | 'after' | 'undelivered'>): Timeline {
  const newest = newestId(timeline)
  return { ...timeline, entries: [...timeline.entries, { ...copy, behind: newest, after: newest, undelivered: false }] }
}

/** Does nothing if the echo has arrived meanwhile. */
export function changeCopy(timeline: Timeline, key: string, change: Partial<Copy>): Timeline {
  const index = timeline.entries.findIndex(entry => entry.key === key && isCopy(entry))
  return index < 0 ? timeline : { ...timeline, entries: timeline.entries.with(index, { ...timeline.entries[index] as Copy, ...change }) }
}

export const removeEntry = (timeline: Timeline, key: string): Timeline =>
  ({ ...timeline, entries: timeline.entries.filter(entry => entry.key !== key) })

/** Removes messages that an admin has deleted. `gone` is as in `Timeline`. */
export const deleteMessages = (timeline: Timeline, gone: Timeline['gone']): Timeline =>
  replaceQuotedTexts({ ...timeline, entries: timeline.entries.filter(({ id }) => !gone.has(String(id))) }, gone)

export const hasMessage = ({ entries }: Timeline, id: number) => entries.findLast(entry => entry.id !== undefined && entry.id <= id)?.id === id

/**
 * Removes messages that are missing from a page of the history: an admin has deleted them. For the newest page, `known`
 * is the newest id at the time of the request.
 */
export function deleteMissing(timeline: Timeline, page: readonly Message[], known: number) {
  const [from, to] = [page[0]?.id ?? 0, Math.max(known, page.at(-1)?.id ?? 0)]
  const pageIds = new Set(page.map(({ id }) => id))
  const missing = new Map<string, string>()
  const checkId = (id: number) => { if (id > from && id <= to && !pageIds.has(id) && !timeline.gone.has(String(id))) missing.set(String(id), ANSWERED_DELETED) }
  for (const { id = 0, answered } of timeline.entries) {
    checkId(id)
    if (answered) checkId(Number(answered.id))
  }
  return missing.size ? deleteMessages(timeline, missing) : timeline
}

/** Replaces a withdrawn message with a notice. */
export const withdraw = (timeline: Timeline, id: unknown) =>
  replaceQuotedTexts(updateMessage(timeline, id, { kind: 'withdrawn', type: WITHDRAWN, content: '', data: undefined, answered: undefined, source: {} }), [[String(id), ANSWERED_WITHDRAWN]])

/** In groups a withdrawal is a message of its own, whose content is the id of the withdrawn one. */
export function withoutWithdrawn(entries: readonly Entry[]) {
  const withdrawnIds = new Set(entries.filter(({ kind }) => kind === 'withdrawn').map(({ content }) => content))
  return withdrawnIds.size ? entries.filter(({ id }) => !withdrawnIds.has(String(id))) : entries
}

/** The messages that the server has, without local copies. */
export const loadedMessages = ({ entries }: Timeline) => withoutWithdrawn(entries).filter(entry => !isCopy(entry))

/**
 * Removes the messages before this one from memory; they can be loaded again. Undelivered messages stay. Their `after`
 * moves on, because the removed messages have been compared with them already.
 */
export function withoutOlder(timeline: Timeline, oldest: number): Timeline {
  const last = timeline.entries.findLast(({ id }) => id !== undefined && id < oldest)?.id
  if (last === undefined) return timeline
  const entries = timeline.entries
    .filter(({ id }) => id === undefined || id >= oldest)
    .map(entry => isCopy(entry) ? { ...entry, after: Math.max(entry.after, last) } : entry)
  return { ...timeline, entries }
}
