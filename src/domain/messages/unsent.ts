import { shallowRef } from 'vue'
import { isRecord } from '@/domain/fields'
import { isInHand } from '@/platform/fileShelf'
import { getServerTime } from '@/platform/serverTime'
import { personal } from '@/session/personalStore'
import { keyOf } from './chat'
import type { Chat } from './chat'
import type { Draft } from './draft'

/** What the server doesn't have yet when a room closes or the phone puts the app away: it is there again next time. */
interface Unsent {
  draft?: Draft
  copies: UnsentMessage[]
}

export interface UnsentMessage extends Draft {
  /** See `Copy`. */
  key: string
  /** What is still to be uploaded, by its name on the shelf. */
  file?: string
  /** In seconds. */
  time: number
  /** See `Copy`. */
  behind: number
  after: number
  /** The server was asked, and doesn't have it. */
  undelivered: boolean
}

const kept = personal('chat_unsent')
const offered = personal('chat_offered')

/** Rises with every change of the messages, so that views follow. */
const changes = shallowRef(0)

/** A former version may have left something else. */
const isDraft = (value: unknown): value is Draft => isRecord(value) && typeof value.type === 'number' && typeof value.content === 'string'
  && [value.mentions ?? []].flat().every(isRecord) && isRecord(value.answered ?? {})

function readEntry(entry: unknown): Unsent {
  const { draft, copies } = isRecord(entry) ? entry : {}
  return {
    draft: isDraft(draft) ? draft : undefined,
    copies: (Array.isArray(copies) ? copies : []).filter(isDraft).map((copy, place) => ({ key: `unsent${place}`, ...copy }) as UnsentMessage),
  }
}

/** By `keyOf`. */
const readAll = () => new Map(Object.entries(kept.getRecord() ?? {}).map(([name, entry]) => [name, readEntry(entry)]))

export const readUnsent = (chat: Chat): Unsent => readAll().get(keyOf(chat)) ?? { copies: [] }

const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

/** Writes only what is new since `former`, when it was last read or kept here: another window may have kept something, too. */
export function keepUnsent(chat: Chat, now: Unsent, former: Unsent) {
  if (isSame(now, former)) return
  const all = readAll()
  const stored = all.get(keyOf(chat)) ?? { copies: [] }
  const [known, there] = [former, stored].map(({ copies }) => new Set(copies.map(({ key }) => key))) as [Set<string>, Set<string>]
  const copies = [...stored.copies.filter(({ key }) => !known.has(key)), ...now.copies.filter(({ key }) => there.has(key) || !known.has(key))]
  all.set(keyOf(chat), { draft: isSame(now.draft, former.draft) ? stored.draft : now.draft, copies })
  kept.set(Object.fromEntries([...all].filter(([, entry]) => entry.draft || entry.copies.length)))
  if (!isSame(copies, stored.copies)) changes.value += 1
}

/** In seconds. After so long without a word from the app, such as when the phone has ended it, a message counts as lost. */
const PATIENCE = 60

const isLost = ({ undelivered, time, file }: UnsentMessage) => undelivered || (file ? !isInHand(file) : time < getServerTime() / 1000 - PATIENCE)

/** The latest message of each conversation, by `keyOf`, that the server doesn't have. A view that asks is drawn anew after every change. */
export function getUnsentMessages() {
  void changes.value
  return new Map([...readAll()].flatMap(([name, { copies }]) => {
    const lost = copies.findLast(isLost)
    return lost ? [[name, lost] as const] : []
  }))
}

/** The files that some conversation still has to upload. */
export const getUnsentFiles = () => [...readAll().values()].flatMap(({ copies }) => copies.flatMap(({ file }) => file ?? []))

/** An address may offer a text. Once it was sent, a reload doesn't bring it back. */
export const wasSent = (chat: Chat, text: string) => offered.getRecord()?.[keyOf(chat)] === text

export const rememberSent = (chat: Chat, text: string) => offered.set({ ...offered.getRecord(), [keyOf(chat)]: text })
