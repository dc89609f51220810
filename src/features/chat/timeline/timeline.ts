import { WITHDRAWN } from '@/domain/messages/content'
import { isLocalCopy } from '@/domain/messages/message'
import type { LocalCopy, TimelineEntry, Message } from '@/domain/messages/message'
import { findCopyIndex } from './findCopyIndex'

/** New values for some fields of a message, or a function that returns them. `undefined` changes nothing. */
type Change = Partial<Message> | ((message: Message) => Partial<Message> | undefined)

/**
 * The messages of a conversation in the server's order, without duplicates. Sent messages that the server hasn't
 * confirmed are local copies at the end. Undelivered copies stay where they are when newer messages arrive. All
 * functions here are pure: they return a new timeline, or the same one if nothing has changed.
 */
export interface Timeline {
  readonly entries: readonly TimelineEntry[]
  /**
   * By message id: changes that arrived before their message. The history may still return the message without them.
   */
  readonly pendingChanges: ReadonlyMap<number, readonly Change[]>
  /** By id of a deleted or withdrawn message: the text that replaces it where it is quoted. */
  readonly removalTextById: ReadonlyMap<string, string>
}

export const emptyTimeline: Timeline = { entries: [], pendingChanges: new Map(), removalTextById: new Map() }

export const QUOTE_WITHDRAWN_TEXT = '引用的消息已撤回'
export const QUOTE_DELETED_TEXT = '引用的消息已删除'

/**
 * Adds messages from frames and from the history. They may arrive in any order, and some may be in the timeline
 * already: then the newer state of the message is kept.
 */
export function addMessages(timeline: Timeline, incoming: readonly Message[]): Timeline {
  const entries = [...timeline.entries]
  const pendingChanges = new Map(timeline.pendingChanges)
  let hasChanged = false
  for (const message of incoming) {
    if (timeline.removalTextById.get(String(message.id)) === QUOTE_DELETED_TEXT) continue // deleted before it arrived
    const previousIndex = findPreviousIndex(entries, message.id)
    const existing = entries[previousIndex]
    if (existing?.id === message.id) {
      const merged = mergeMessage(existing, message, timeline)
      if (merged === existing) continue
      entries[previousIndex] = merged
    } else {
      const changes = pendingChanges.get(message.id) ?? []
      insertMessage(entries, message, changes)
      pendingChanges.delete(message.id)
    }
    hasChanged = true
  }
  if (!hasChanged) return timeline
  // In groups a withdrawal is a message of its own, whose content is the id of the withdrawn one. In other chats the
  // withdrawn message itself changes its kind, and has no content any more.
  const withdrawnIds = incoming
    .filter(({ kind }) => kind === 'withdrawn')
    .map(({ id, content }) => content || String(id))
  return replaceQuotedTexts(
    { ...timeline, entries, pendingChanges },
    withdrawnIds.map(id => [id, QUOTE_WITHDRAWN_TEXT]),
  )
}

/** Index of the message with this id, or else of the one before its place. -1 if there is none. */
const findPreviousIndex = (entries: readonly TimelineEntry[], id: number) =>
  entries.findLastIndex(entry => entry.id !== undefined && entry.id <= id)

/** The newer state of a message that the timeline already has. Returns `existing` if nothing is new. */
function mergeMessage(existing: Message, message: Message, timeline: Timeline): Message {
  if (isNewer(message, existing)) return { ...message, key: existing.key, preview: existing.preview }
  return hasNewQuoteText(message, existing, timeline) ? { ...existing, answered: message.answered } : existing
}

const isNewer = (message: Message, existing: Message) =>
  existing.kind !== 'withdrawn' && (message.kind === 'withdrawn' || message.revision > existing.revision)

/** The server replaces the text of a quoted message (`answered`) in the history when that message was deleted. */
const hasNewQuoteText = ({ answered }: Message, existing: Message, { removalTextById }: Timeline) =>
  answered !== undefined &&
  existing.answered !== undefined &&
  answered.text !== existing.answered.text &&
  !removalTextById.has(String(answered.id))

/**
 * Inserts a new message with the changes that arrived before it. The echo of a sent message replaces the local copy. It
 * takes over its key, so that the row stays the same, and `preview`, the picture or video on this phone.
 */
function insertMessage(entries: TimelineEntry[], message: Message, changes: readonly Change[]) {
  const copyIndex = findCopyIndex(entries, message)
  const { key, preview } = copyIndex < 0 ? message : entries.splice(copyIndex, 1)[0]!
  entries.splice(findInsertIndex(entries, message), 0, changes.reduce(applyChange, { ...message, key, preview }))
}

/**
 * Replaces the texts of removed messages wherever they are quoted. `addedTexts` are further entries of
 * `removalTextById`.
 */
function replaceQuotedTexts(timeline: Timeline, addedTexts: Iterable<[string, string]>): Timeline {
  const removalTextById = new Map([...timeline.removalTextById, ...addedTexts])
  if (!removalTextById.size) return timeline
  const entries = timeline.entries.map(entry => {
    const { id, text } = entry.answered ?? {}
    const replacement = removalTextById.get(String(id))
    if (!replacement || replacement === text) return entry
    // Only the id of the removed message remains. `type` 0 means none.
    return { ...entry, answered: { id: id!, name: '', type: 0, text: replacement, picture: '', source: {} } }
  })
  return { ...timeline, entries, removalTextById }
}

/** Index for a new message: after the previous message, and after undelivered copies that were written earlier. */
function findInsertIndex(entries: readonly TimelineEntry[], { id, time }: Message) {
  let index = findPreviousIndex(entries, id) + 1
  while (isOlderCopy(entries[index], id, time)) index += 1
  return index
}

/**
 * Whether the copy was written before the message with this id and time. `behind` is the id of the newest message when
 * the copy was written. It is 0 if the history wasn't loaded yet: then the times are compared.
 */
const isOlderCopy = (entry: TimelineEntry | undefined, id: number, time: number) =>
  entry !== undefined &&
  isLocalCopy(entry) &&
  entry.undelivered &&
  (entry.behind ? entry.behind < id : entry.time < time)

const applyChange = (message: Message, change: Change): Message => ({
  ...message,
  ...(typeof change === 'function' ? change(message) : change),
})

/**
 * Maximum number of changes that are kept for a message that isn't loaded yet. Each contains the full new state, so a
 * few are enough, even if they arrive out of order.
 */
const MAX_PENDING_CHANGES = 4

/** Changes a message. If it isn't loaded yet, the change is applied when it arrives. */
export function updateMessage(timeline: Timeline, id: unknown, change: Change): Timeline {
  const messageId = Number(id)
  if (!(messageId > 0)) return timeline
  const index = timeline.entries.findIndex(entry => entry.id === messageId)
  if (index >= 0) {
    const changed = applyChange(timeline.entries[index] as Message, change)
    return { ...timeline, entries: timeline.entries.with(index, changed) }
  }
  const changes = [...(timeline.pendingChanges.get(messageId) ?? []), change].slice(-MAX_PENDING_CHANGES)
  return { ...timeline, pendingChanges: new Map(timeline.pendingChanges).set(messageId, changes) }
}

/** Messages by other users count. System messages, which have an `event`, and withdrawn messages don't. */
export const countsAsUnread = ({ id, isOwn, event, kind }: TimelineEntry) =>
  id !== undefined && !isOwn && !event && kind !== 'withdrawn'

export const getNewestId = ({ entries }: Pick<Timeline, 'entries'>) =>
  entries.findLast(({ id }) => id !== undefined)?.id ?? 0

/** `behind` keeps the copy's place in the list. Only messages with a higher id than `after` can be its echo. */
export function addCopy(timeline: Timeline, copy: Omit<LocalCopy, 'behind' | 'after' | 'undelivered'>): Timeline {
  const newestId = getNewestId(timeline)
  return {
    ...timeline,
    entries: [...timeline.entries, { ...copy, behind: newestId, after: newestId, undelivered: false }],
  }
}

/** Does nothing if the echo has arrived meanwhile. */
export function changeCopy(timeline: Timeline, key: string, change: Partial<LocalCopy>): Timeline {
  const index = timeline.entries.findIndex(entry => entry.key === key && isLocalCopy(entry))
  if (index < 0) return timeline
  const changed = { ...(timeline.entries[index] as LocalCopy), ...change }
  return { ...timeline, entries: timeline.entries.with(index, changed) }
}

export const removeEntry = (timeline: Timeline, key: string): Timeline => ({
  ...timeline,
  entries: timeline.entries.filter(entry => entry.key !== key),
})

/** Removes deleted messages. `removalTextById` has the text that replaces each of them where it is quoted. */
export const deleteMessages = (timeline: Timeline, removalTextById: Timeline['removalTextById']): Timeline =>
  replaceQuotedTexts(
    { ...timeline, entries: timeline.entries.filter(({ id }) => !removalTextById.has(String(id))) },
    removalTextById,
  )

/** Searches from the end, and stops early, because the messages are sorted by id. */
export const hasMessage = ({ entries }: Timeline, id: number) =>
  entries.findLast(entry => entry.id !== undefined && entry.id <= id)?.id === id

/**
 * Removes messages that are missing from a page of the history, because an admin has deleted them. For the newest page,
 * `newestKnownId` is the newest id that was known before the request: up to there, messages that are newer than the
 * page are missing, too.
 */
export function deleteMissing(timeline: Timeline, page: readonly Message[], newestKnownId = 0) {
  const from = page[0]?.id ?? 0
  const to = Math.max(newestKnownId, page.at(-1)?.id ?? 0)
  const pageIds = new Set(page.map(({ id }) => id))
  const isMissing = (id: number) =>
    id > from && id <= to && !pageIds.has(id) && !timeline.removalTextById.has(String(id))
  const shownAndQuotedIds = timeline.entries.flatMap(({ id = 0, answered }) => [id, Number(answered?.id ?? 0)])
  const missing = new Map(shownAndQuotedIds.filter(isMissing).map(id => [String(id), QUOTE_DELETED_TEXT]))
  return missing.size ? deleteMessages(timeline, missing) : timeline
}

/** Empties a withdrawn message. Its row then says that it was withdrawn. Without a valid id, changes nothing. */
export function withdrawMessage(timeline: Timeline, id: unknown) {
  if (!(Number(id) > 0)) return timeline // otherwise all messages that quote none would count as quoting it
  const withoutContent: Change = {
    kind: 'withdrawn',
    type: WITHDRAWN,
    content: '',
    data: undefined,
    answered: undefined,
    source: {},
  }
  return replaceQuotedTexts(updateMessage(timeline, id, withoutContent), [[String(id), QUOTE_WITHDRAWN_TEXT]])
}

/**
 * Removes the withdrawn messages of a group. The messages that report a withdrawal stay; their content is the id of the
 * withdrawn one.
 */
export function withoutWithdrawn(entries: readonly TimelineEntry[]): readonly TimelineEntry[] {
  const withdrawnIds = new Set(entries.filter(({ kind }) => kind === 'withdrawn').map(({ content }) => content))
  return withdrawnIds.size ? entries.filter(({ id }) => !withdrawnIds.has(String(id))) : entries
}

/** The messages that the server has, without local copies. */
export const getLoadedMessages = ({ entries }: Timeline) =>
  withoutWithdrawn(entries).filter(entry => !isLocalCopy(entry))

/**
 * Removes the messages before the one with this id from memory; they can be loaded again. Local copies stay. Their
 * `after` rises to the last removed message: none of the removed ones is their echo, so they aren't compared again.
 */
export function withoutOlder(timeline: Timeline, oldestId: number): Timeline {
  const lastRemovedId = timeline.entries.findLast(({ id }) => id !== undefined && id < oldestId)?.id
  if (lastRemovedId === undefined) return timeline
  const entries = timeline.entries
    .filter(({ id }) => id === undefined || id >= oldestId)
    .map(entry => (isLocalCopy(entry) ? { ...entry, after: Math.max(entry.after, lastRemovedId) } : entry))
  return { ...timeline, entries }
}
