import { shallowRef } from 'vue'
import { isInHand } from '@/platform/fileShelf'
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

/** Rises with every change, so that views follow. */
const changes = shallowRef(0)

const readAll = () => kept.getRecord<Record<string, Unsent>>() ?? {}

export const readUnsent = (chat: Chat): Unsent => readAll()[keyOf(chat)] ?? { copies: [] }

export function keepUnsent(chat: Chat, { draft, copies }: Unsent) {
  const { [keyOf(chat)]: _former, ...others } = readAll()
  const isEmpty = !draft?.content && !draft?.answered && !copies.length
  kept.set(isEmpty ? others : { ...others, [keyOf(chat)]: { draft, copies } })
  changes.value += 1
}

/** In seconds. After so long without a word from the app, such as when the phone has ended it, a message counts as lost. */
const PATIENCE = 60

const isLost = ({ undelivered, time, file }: UnsentMessage) => undelivered || (file ? !isInHand(file) : time < Date.now() / 1000 - PATIENCE)

/** The latest message of each conversation, by `keyOf`, that the server doesn't have. A view that asks is drawn anew after every change. */
export function getUnsentMessages() {
  void changes.value
  return new Map(Object.entries(readAll()).flatMap(([name, { copies }]) => {
    const lost = copies?.findLast(isLost)
    return lost ? [[name, lost] as const] : []
  }))
}

/** The files that some conversation still has to upload. */
export const getUnsentFiles = () => Object.values(readAll()).flatMap(({ copies }) => copies?.flatMap(({ file }) => file ?? []) ?? [])

/** An address may offer a text. Once it was sent, a reload doesn't bring it back. */
export const wasSent = (chat: Chat, text: string) => offered.getRecord()?.[keyOf(chat)] === text

export const rememberSent = (chat: Chat, text: string) => offered.set({ ...offered.getRecord(), [keyOf(chat)]: text })
