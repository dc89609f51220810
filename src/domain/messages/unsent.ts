import { shallowRef } from 'vue'
import { isRecord } from '@/domain/fields'
import { isInMemory } from '@/platform/pendingFiles'
import { getServerTime } from '@/platform/serverTime'
import { inputStorage } from '@/session/unsentInput'
import { userStorage } from '@/session/userStorage'
import { getChatKey } from './chat'
import type { Chat } from './chat'
import type { Draft } from './draft'

/** The draft and the unsent messages of a chat, as they are stored on the phone. */
interface UnsentContent {
  draft?: Draft
  /** Local copies of the unsent messages. */
  copies: UnsentMessage[]
}

export interface UnsentMessage extends Draft {
  /** Key of the message's row in the chat. */
  key: string
  /** Key of the stored file that still has to be uploaded. */
  file?: string
  /** When the user first sent the message, in seconds. */
  time: number
  /** Id of the message below which this one is shown. */
  behind: number
  /** The echo of this message has a higher id than `after`. */
  after: number
  /** The message wasn't sent, or the server doesn't have it. */
  undelivered: boolean
}

const storedMessages = inputStorage('chat_unsent')
/** Texts that a page's address suggested and the user has sent, by the keys of the chats. */
const sentTexts = userStorage('chat_offered')

/** Increases when the stored messages change. Views that read it are updated. */
const changeCount = shallowRef(0)

const isRecordList = (value: unknown) => Array.isArray(value) && value.every(isRecord)

/** Checks the format, because an earlier app version may have stored another one. */
const isDraft = (value: unknown): value is Draft =>
  isRecord(value) &&
  typeof value.type === 'number' &&
  typeof value.content === 'string' &&
  isRecordList(value.mentions ?? []) &&
  isRecord(value.answered ?? {})

function parseUnsentContent(entry: unknown): UnsentContent {
  const { draft, copies } = isRecord(entry) ? entry : {}
  return {
    draft: isDraft(draft) ? draft : undefined,
    copies: (Array.isArray(copies) ? copies : [])
      .filter(isDraft)
      .map((copy, index) => ({ key: `unsent${index}`, ...copy }) as UnsentMessage),
  }
}

/** By the keys of the chats: see `getChatKey`. */
const loadAllUnsentContent = () =>
  new Map(
    Object.entries(storedMessages.getRecord() ?? {}).map(([chatKey, entry]) => [chatKey, parseUnsentContent(entry)]),
  )

export const loadUnsentContent = (chat: Chat): UnsentContent =>
  loadAllUnsentContent().get(getChatKey(chat)) ?? { copies: [] }

const isEqual = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

/**
 * Stores only the changes since `previous`, the state that was last read or written here, because another window may
 * have stored changes, too.
 */
export function storeUnsentContent(chat: Chat, current: UnsentContent, previous: UnsentContent) {
  if (isEqual(current, previous)) return
  const storedByChat = loadAllUnsentContent()
  const stored = storedByChat.get(getChatKey(chat)) ?? { copies: [] }
  const previousKeys = new Set(previous.copies.map(({ key }) => key))
  const storedKeys = new Set(stored.copies.map(({ key }) => key))
  const addedElsewhere = stored.copies.filter(({ key }) => !previousKeys.has(key))
  const notRemovedElsewhere = current.copies.filter(({ key }) => storedKeys.has(key) || !previousKeys.has(key))
  const copies = [...addedElsewhere, ...notRemovedElsewhere]
  storedByChat.set(getChatKey(chat), {
    draft: isEqual(current.draft, previous.draft) ? stored.draft : current.draft,
    copies,
  })
  storedMessages.set(Object.fromEntries([...storedByChat].filter(([, entry]) => entry.draft || entry.copies.length)))
  if (!isEqual(copies, stored.copies)) changeCount.value += 1
}

/**
 * Seconds after sending. By then, a running app has received the echo or marked the message as undelivered. Without
 * either, the message counts as lost, for example because the phone has closed the app.
 */
const LOST_AFTER_SECONDS = 60

function isLost({ undelivered, time, file }: UnsentMessage) {
  if (undelivered) return true
  if (file) return !isInMemory(file) // after a restart, nothing continues the upload
  return time < getServerTime() / 1000 - LOST_AFTER_SECONDS
}

/** The latest lost message of each chat, by `getChatKey`. Reactive. */
export function getLostMessages() {
  void changeCount.value // so that Vue runs the caller again after a change
  return new Map(
    [...loadAllUnsentContent()].flatMap(([chatKey, { copies }]) => {
      const lostMessage = copies.findLast(isLost)
      return lostMessage ? [[chatKey, lostMessage] as const] : []
    }),
  )
}

/** Keys of all files that still have to be uploaded. */
export const getUnsentFiles = () =>
  [...loadAllUnsentContent().values()].flatMap(({ copies }) => copies.flatMap(({ file }) => file ?? []))

/**
 * Whether the text that the page's address suggests was already sent. A reload mustn't put it into the composer again.
 */
export const wasTextSent = (chat: Chat, text: string) => sentTexts.getRecord()?.[getChatKey(chat)] === text

export const saveSentText = (chat: Chat, text: string) =>
  sentTexts.set({ ...sentTexts.getRecord(), [getChatKey(chat)]: text })
