import { shallowRef } from 'vue'
import { isRecord } from '@/domain/fields'
import { isInHand } from '@/platform/pendingFiles'
import { getServerTime } from '@/platform/serverTime'
import { userStorage } from '@/session/userStorage'
import { keyOf } from './chat'
import type { Chat } from './chat'
import type { Draft } from './draft'

/** Messages that the server doesn't have yet when a room closes or the app is put away. They are restored the next time. */
interface Unsent {
  draft?: Draft
  copies: UnsentMessage[]
}

export interface UnsentMessage extends Draft {
  /** See `Copy`. */
  key: string
  /** Key of the stored file that still has to be uploaded. */
  file?: string
  /** In seconds. */
  time: number
  /** See `Copy`. */
  behind: number
  after: number
  /** The server has confirmed that it doesn't have the message. */
  undelivered: boolean
}

const storedMessages = userStorage('chat_unsent')
const sentTexts = userStorage('chat_offered')

/** Makes views reactive to the stored messages. */
const changes = shallowRef(0)

/** An earlier app version may have stored another format. */
const isDraft = (value: unknown): value is Draft => isRecord(value) && typeof value.type === 'number' && typeof value.content === 'string'
  && [value.mentions ?? []].flat().every(isRecord) && isRecord(value.answered ?? {})

function readEntry(entry: unknown): Unsent {
  const { draft, copies } = isRecord(entry) ? entry : {}
  return {
    draft: isDraft(draft) ? draft : undefined,
    copies: (Array.isArray(copies) ? copies : []).filter(isDraft).map((copy, index) => ({ key: `unsent${index}`, ...copy }) as UnsentMessage),
  }
}

/** By `keyOf`. */
const readAll = () => new Map(Object.entries(storedMessages.getRecord() ?? {}).map(([name, entry]) => [name, readEntry(entry)]))

export const readUnsent = (chat: Chat): Unsent => readAll().get(keyOf(chat)) ?? { copies: [] }

const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

/**
 * Stores only the changes since `previous`, the state that was last read or written here, because another window may have
 * stored changes, too.
 */
export function keepUnsent(chat: Chat, current: Unsent, previous: Unsent) {
  if (isSame(current, previous)) return
  const all = readAll()
  const stored = all.get(keyOf(chat)) ?? { copies: [] }
  const [previousKeys, storedKeys] = [previous, stored].map(({ copies }) => new Set(copies.map(({ key }) => key))) as [Set<string>, Set<string>]
  const copies = [...stored.copies.filter(({ key }) => !previousKeys.has(key)), ...current.copies.filter(({ key }) => storedKeys.has(key) || !previousKeys.has(key))]
  all.set(keyOf(chat), { draft: isSame(current.draft, previous.draft) ? stored.draft : current.draft, copies })
  storedMessages.set(Object.fromEntries([...all].filter(([, entry]) => entry.draft || entry.copies.length)))
  if (!isSame(copies, stored.copies)) changes.value += 1
}

/**
 * In seconds. A message counts as lost when the app hasn't updated it for so long, for example because the phone has
 * closed the app.
 */
const LOST_AFTER_SECONDS = 60

const isLost = ({ undelivered, time, file }: UnsentMessage) => undelivered || (file ? !isInHand(file) : time < getServerTime() / 1000 - LOST_AFTER_SECONDS)

/** The latest undelivered message of each conversation, by `keyOf`. Reactive. */
export function getUnsentMessages() {
  void changes.value
  return new Map([...readAll()].flatMap(([name, { copies }]) => {
    const lost = copies.findLast(isLost)
    return lost ? [[name, lost] as const] : []
  }))
}

/** Keys of all files that still have to be uploaded. */
export const getUnsentFiles = () => [...readAll().values()].flatMap(({ copies }) => copies.flatMap(({ file }) => file ?? []))

/** Whether a text from the room's address was sent already. A reload must not offer it again. */
export const wasSent = (chat: Chat, text: string) => sentTexts.getRecord()?.[keyOf(chat)] === text

export const rememberSent = (chat: Chat, text: string) => sentTexts.set({ ...sentTexts.getRecord(), [keyOf(chat)]: text })
