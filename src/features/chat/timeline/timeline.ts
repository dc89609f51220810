import { findCopy } from './echoes'
import { isCopy, WITHDRAWN } from './message'
import type { Copy, Entry, Message } from './message'

/**
 * The messages of a conversation in the server's order, each once. What was sent from here and isn't back from the
 * server waits at the end; what isn't delivered stays where it was when that was found out.
 * Nothing here changes a timeline: each function answers the next one, or the same when nothing is new.
 */
export type Timeline = readonly Entry[]

/** Takes messages from frames and from pages of history, in any order and known ones too. */
export function addMessages(timeline: Timeline, arriving: readonly Message[]): Timeline {
  const entries = [...timeline]
  let isNew = false
  for (const message of arriving) {
    if (placeOf(entries, message) === undefined) continue
    isNew = true
    const copy = findCopy(entries, message)
    const { key, preview } = copy < 0 ? message : entries.splice(copy, 1)[0]!
    entries.splice(placeOf(entries, message)!, 0, { ...message, key, preview })
  }
  return isNew ? entries : timeline
}

/** Behind what is older, also behind what was written earlier and isn't delivered. Nothing for a known message. */
function placeOf(entries: readonly Entry[], { id }: Message) {
  let place = entries.findLastIndex(entry => entry.id !== undefined && entry.id <= id)
  if (entries[place]?.id === id) return undefined
  do place += 1
  while (isOlderCopy(entries[place], id))
  return place
}

const isOlderCopy = (entry: Entry | undefined, id: number) =>
  entry !== undefined && entry.id === undefined && entry.undelivered && entry.after < id

export const newestId = (timeline: Timeline) => timeline.findLast(({ id }) => id !== undefined)?.id ?? 0

export const addCopy = (timeline: Timeline, copy: Omit<Copy, 'after' | 'undelivered'>): Timeline =>
  [...timeline, { ...copy, after: newestId(timeline), undelivered: false }]

/** Nothing happens when the copy has found its message meanwhile. */
export const changeCopy = (timeline: Timeline, key: string, change: Partial<Pick<Copy, 'content' | 'undelivered'>>) =>
  changeEntry(timeline, entry => entry.key === key && isCopy(entry), change)

function changeEntry(timeline: Timeline, isMeant: (entry: Entry) => boolean, change: object): Timeline {
  const place = timeline.findIndex(isMeant)
  return place < 0 ? timeline : timeline.with(place, { ...timeline[place]!, ...change })
}

export const removeEntry = (timeline: Timeline, key: string): Timeline => timeline.filter(entry => entry.key !== key)

export function removeMessages(timeline: Timeline, ids: Iterable<unknown>): Timeline {
  const removed = new Set(Array.from(ids, String))
  return timeline.filter(({ id }) => !removed.has(String(id)))
}

/** Somebody takes a message back: what it said is gone, and a line in its place tells so. */
export const withdraw = (timeline: Timeline, withdrawn: unknown) =>
  changeEntry(timeline, ({ id }) => String(id) === String(withdrawn), { type: WITHDRAWN, content: '' })

/** In some conversations the line is a message of its own, and names the one that it stands for. */
export function withoutWithdrawn(timeline: Timeline): Timeline {
  const named = new Set(timeline.filter(({ type }) => type === WITHDRAWN).map(({ content }) => content))
  return named.size ? timeline.filter(({ id }) => !named.has(String(id))) : timeline
}

/** What the server's pages are made of. */
export const heldMessages = (timeline: Timeline) => withoutWithdrawn(timeline).filter(entry => entry.id !== undefined)

/**
 * Lets go of what is older than this message; the server has it. What isn't delivered stays, and when the messages
 * come back they mustn't take it for theirs: they have had their copies.
 */
export function withoutOlder(timeline: Timeline, oldest: number): Timeline {
  const last = timeline.findLast(({ id }) => id !== undefined && id < oldest)?.id
  if (last === undefined) return timeline
  return timeline
    .filter(({ id }) => id === undefined || id >= oldest)
    .map(entry => entry.id === undefined ? { ...entry, after: Math.max(entry.after, last) } : entry)
}
