import { changeHands } from '@/platform/hands'
import { storage } from '@/platform/storage'
import { Cache } from './cache'

/** Whose things the phone keeps, and under which keys. It outlives the login, or the next person would find them. */
interface Ledger {
  /** Empty for who has never signed in: what they leave belongs to whoever signs in next. */
  uid: string
  keys: string[]
}

const LEDGER = 'personal_entries'

/** The person whom this run of the app knows. In another tab somebody else may have signed in since. */
let person: string | undefined

function readLedger(): Ledger | undefined {
  const { uid, keys } = storage.getRecord<Partial<Ledger>>(LEDGER) ?? {}
  return typeof uid === 'string' && Array.isArray(keys) ? { uid, keys } : undefined
}

/** Answers nothing when the phone belongs to somebody else by now. */
function openLedger(): Ledger | undefined {
  const ledger = readLedger()
  person ??= ledger?.uid ?? ''
  if (!ledger) return { uid: person, keys: [] }
  return ledger.uid === person ? ledger : undefined
}

/**
 * What the phone keeps for whoever is signed in: `personal('chat_unsent')` is an entry of the storage that only they find.
 * It is still there when they come back after their login has ended, and gone as soon as they sign out or somebody else signs in.
 */
export function personal(key: string) {
  return {
    get: <T = unknown>() => openLedger() && storage.get<T>(key),

    /** Like `get`, for an entry that must be a record. */
    getRecord: <T extends object = Record<string, unknown>>() => openLedger() && storage.getRecord<T>(key),

    /** Does nothing once somebody else has signed in. */
    set(value: unknown) {
      const ledger = openLedger()
      if (!ledger) return
      if (!ledger.keys.includes(key)) storage.set(LEDGER, { ...ledger, keys: [...ledger.keys, key] })
      storage.set(key, value)
    },

    remove() {
      if (openLedger()) storage.remove(key)
    },
  }
}

function empty(uid: string) {
  for (const key of readLedger()?.keys ?? []) Cache.clear(String(key))
  storage.set(LEDGER, { uid, keys: [] })
  person = uid
  changeHands()
}

/** Whether what the phone keeps is of somebody else than this person. */
export const isKeptForAnother = (uid: string | number) => Boolean(readLedger()?.uid) && readLedger()!.uid !== String(uid)

/** Whether it is this person's. It stays so when their login ends by itself, until they sign out or somebody else signs in. */
export const isKeptFor = (uid: string | number) => (readLedger()?.uid ?? '') === String(uid)

/** For whoever is signed in now. The store sees to it; nobody else needs to. */
export function openPersonalStore(uid: string | number) {
  if (isKeptForAnother(uid)) return empty(String(uid))
  person = String(uid)
  if (readLedger()?.uid !== person) storage.set(LEDGER, { uid: person, keys: readLedger()?.keys ?? [] })
}

/** Whether another tab has signed somebody else in, or signed the person out for good. */
export const hasChangedHands = () => Boolean(person) && (readLedger()?.uid ?? person) !== person

/** For a tab that has let go of the former person. */
export function acceptNewOwner() {
  person = undefined
  changeHands()
}

/** For who signs out for good. */
export const clearPersonalStore = () => empty('')
