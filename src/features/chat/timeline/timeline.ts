import { isCopy } from '@/domain/messages/message'
import type { Copy, Entry, Message } from '@/domain/messages/message'
import { WITHDRAWN } from '@/domain/messages/content'
import { findCopy } from './echoes'

/** What of a message becomes new; a function gets to see it as it is now, and may answer nothing. */
type Change = Partial<Message> | ((message: Message) => Partial<Message> | undefined)

/**
 * The messages of a conversation in the server's order, each once. What was sent from here and isn't back from the
 * server waits at the end; what isn't delivered stays where it was when that was found out.
 * Nothing here changes a timeline: each function answers the next one, or the same when nothing is new.
 */
export interface Timeline {
  readonly entries: readonly Entry[]
  /** For messages that aren't here yet, by their id: the history may bring them as they were before. */
  readonly changes: ReadonlyMap<number, readonly Change[]>
  /** What nobody may read any more, by its id, with the words that stand where it was answered. */
  readonly gone: ReadonlyMap<string, string>
}

export const emptyTimeline: Timeline = { entries: [], changes: new Map(), gone: new Map() }

export const ANSWERED_WITHDRAWN = '引用的消息已撤回'
export const ANSWERED_DELETED = '引用的消息已删除'

/**
 * Takes messages from frames and from pages of history, in any order and known ones too. A newer state of a message
 * takes the place of the one that is here.
 */
export function addMessages(timeline: Timeline, arriving: readonly Message[]): Timeline {
  const entries = [...timeline.entries]
  const changes = new Map(timeline.changes)
  let isNew = false
  for (const message of arriving) {
    if (timeline.gone.get(message.key) === ANSWERED_DELETED) continue // it was on its way
    const before = entries.findLastIndex(entry => entry.id !== undefined && entry.id <= message.id)
    const held = entries[before]
    if (held?.id === message.id) {
      if (isNewer(message, held)) entries[before] = { ...message, key: held.key, preview: held.preview }
      else if (answersAnew(message, held, timeline)) entries[before] = { ...held, answered: message.answered }
      else continue
    } else {
      const copy = findCopy(entries, message)
      const { key, preview } = copy < 0 ? message : entries.splice(copy, 1)[0]!
      const place = placeAfter(entries, copy >= 0 && copy < before ? before - 1 : before, message)
      entries.splice(place, 0, (changes.get(message.id) ?? []).reduce(applyChange, { ...message, key, preview }))
      changes.delete(message.id)
    }
    isNew = true
  }
  const withdrawn = arriving.filter(({ kind }) => kind === 'withdrawn')
  return isNew ? hideAnswered({ ...timeline, entries, changes }, withdrawn.map(({ key, content }) => [content || key, ANSWERED_WITHDRAWN])) : timeline
}

const isNewer = (message: Message, held: Message) => held.kind !== 'withdrawn' && (message.kind === 'withdrawn' || message.revision > held.revision)

/** The server says other words in the place of what was answered and is gone by now. */
const answersAnew = ({ answered }: Message, held: Message, { gone }: Timeline) =>
  answered !== undefined && held.answered !== undefined && answered.text !== held.answered.text && !gone.has(String(answered.id))

/** Hides what is gone wherever it was answered. */
function hideAnswered(timeline: Timeline, more: Iterable<[string, string]>): Timeline {
  const gone = new Map([...timeline.gone, ...more])
  if (!gone.size) return timeline
  const entries = timeline.entries.map((entry) => {
    const { id, text } = entry.answered ?? {}
    const words = gone.get(String(id))
    return !words || words === text ? entry : { ...entry, answered: { id: id!, name: '', type: 0, text: words, picture: '', source: {} } }
  })
  return { ...timeline, entries, gone }
}

/** Also behind what was written earlier and isn't delivered. */
function placeAfter(entries: readonly Entry[], before: number, { id, time }: Message) {
  let place = before + 1
  while (isOlderCopy(entries[place], id, time)) place += 1
  return place
}

/** What was written before any message was known has only its time. */
const isOlderCopy = (entry: Entry | undefined, id: number, time: number) =>
  entry !== undefined && isCopy(entry) && entry.undelivered && (entry.behind ? entry.behind < id : entry.time < time)

const applyChange = (message: Message, change: Change): Message =>
  ({ ...message, ...typeof change === 'function' ? change(message) : change })

/** Of a message that isn't here. Each tells a whole new state, so the latest are enough, also when two came in the wrong order. */
const WAITING = 4

/** Changes a message in its place. One that isn't here yet will be changed when it comes. */
export function updateMessage(timeline: Timeline, id: unknown, change: Change): Timeline {
  const number = Number(id)
  if (!(number > 0)) return timeline
  const place = timeline.entries.findIndex(entry => entry.id === number)
  if (place < 0) {
    const waiting = [...timeline.changes.get(number) ?? [], change].slice(-WAITING)
    return { ...timeline, changes: new Map(timeline.changes).set(number, waiting) }
  }
  const message = timeline.entries[place] as Message
  const next = applyChange(message, change)
  return { ...timeline, entries: timeline.entries.with(place, next) }
}

/** Somebody else has said something. */
export const isNews = ({ id, own, event, kind }: Entry) => id !== undefined && !own && !event && kind !== 'withdrawn'

export const newestId = ({ entries }: Pick<Timeline, 'entries'>) => entries.findLast(({ id }) => id !== undefined)?.id ?? 0

export function addCopy(timeline: Timeline, copy: Omit<Copy, 'behind' | 'after' | 'undelivered'>): Timeline {
  const newest = newestId(timeline)
  return { ...timeline, entries: [...timeline.entries, { ...copy, behind: newest, after: newest, undelivered: false }] }
}

/** Nothing happens when the copy has found its message meanwhile. */
export function changeCopy(timeline: Timeline, key: string, change: Partial<Copy>): Timeline {
  const place = timeline.entries.findIndex(entry => entry.key === key && isCopy(entry))
  return place < 0 ? timeline : { ...timeline, entries: timeline.entries.with(place, { ...timeline.entries[place] as Copy, ...change }) }
}

export const removeEntry = (timeline: Timeline, key: string): Timeline =>
  ({ ...timeline, entries: timeline.entries.filter(entry => entry.key !== key) })

/** What an admin has deleted goes without a trace. `gone` names it, as a timeline does. */
export const forget = (timeline: Timeline, gone: Timeline['gone']): Timeline =>
  hideAnswered({ ...timeline, entries: timeline.entries.filter(({ id }) => !gone.has(String(id))) }, gone)

export const holds = ({ entries }: Timeline, id: number) => entries.findLast(entry => entry.id !== undefined && entry.id <= id)?.id === id

/** A page of the history shows what an admin has deleted meanwhile, here or in an answer. The newest one reaches up to what was `known` when it was asked for. */
export function forgetMissing(timeline: Timeline, page: readonly Message[], known: number) {
  const [from, to] = [page[0]?.id ?? 0, Math.max(known, page.at(-1)?.id ?? 0)]
  const there = new Set(page.map(({ id }) => id))
  const missing = new Map<string, string>()
  const look = (id: number) => { if (id > from && id <= to && !there.has(id) && !timeline.gone.has(String(id))) missing.set(String(id), ANSWERED_DELETED) }
  for (const { id = 0, answered } of timeline.entries) {
    look(id)
    if (answered) look(Number(answered.id))
  }
  return missing.size ? forget(timeline, missing) : timeline
}

/** Somebody takes a message back: what it said is gone, and a line in its place tells so. */
export const withdraw = (timeline: Timeline, id: unknown) =>
  hideAnswered(updateMessage(timeline, id, { kind: 'withdrawn', type: WITHDRAWN, content: '', data: undefined, answered: undefined, source: {} }), [[String(id), ANSWERED_WITHDRAWN]])

/** In groups the line is a message of its own, and names the one that it stands for. */
export function withoutWithdrawn(entries: readonly Entry[]) {
  const named = new Set(entries.filter(({ kind }) => kind === 'withdrawn').map(({ content }) => content))
  return named.size ? entries.filter(({ id }) => !named.has(String(id))) : entries
}

/** What the server's pages are made of. */
export const heldMessages = ({ entries }: Timeline) => withoutWithdrawn(entries).filter(entry => !isCopy(entry))

/**
 * Lets go of what is older than this message; the server has it. What isn't delivered stays, and when the messages
 * come back they mustn't take it for theirs: they have had their copies.
 */
export function withoutOlder(timeline: Timeline, oldest: number): Timeline {
  const last = timeline.entries.findLast(({ id }) => id !== undefined && id < oldest)?.id
  if (last === undefined) return timeline
  const entries = timeline.entries
    .filter(({ id }) => id === undefined || id >= oldest)
    .map(entry => isCopy(entry) ? { ...entry, after: Math.max(entry.after, last) } : entry)
  return { ...timeline, entries }
}
