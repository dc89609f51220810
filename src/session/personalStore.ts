import { changeHands } from '@/platform/hands'
import { PERSONAL, storage } from '@/platform/storage'
import type { Mark } from '@/platform/storage'
import { Cache } from './cache'

/** Whose things the phone keeps. It outlives the login, or the next person would find them. */
const OWNER = 'personal_entries'

interface Owner {
  /** Empty for who has never signed in: what they leave belongs to whoever signs in next. */
  uid: string
  /** What former versions have kept without a mark. */
  keys?: unknown[]
}

/** The person whom this run of the app knows. In another tab somebody else may have signed in since. */
let person: string | undefined

function readOwner(): Owner | undefined {
  const { uid, keys } = storage.getRecord<Partial<Owner>>(OWNER) ?? {}
  return typeof uid === 'string' ? { uid, keys: Array.isArray(keys) ? keys : undefined } : undefined
}

/** Whether the phone doesn't belong to somebody else by now. */
function isStillTheirs() {
  const uid = readOwner()?.uid
  person ??= uid ?? ''
  return uid === undefined || uid === person
}

/**
 * What the phone keeps for whoever is signed in: `personal('chat_unsent')` is an entry of the storage that only they find.
 * It is still there when they come back after their login has ended, and gone as soon as they sign out or somebody else signs in.
 */
export function personal(key: string, mark: Mark = PERSONAL) {
  return {
    get: <T = unknown>() => isStillTheirs() ? storage.get<T>(key) : undefined,

    /** Like `get`, for an entry that must be a record. */
    getRecord: <T extends object = Record<string, unknown>>() => isStillTheirs() ? storage.getRecord<T>(key) : undefined,

    /** Does nothing once somebody else has signed in. */
    set(value: unknown) {
      if (isStillTheirs()) storage.set(key, value, mark)
    },

    remove() {
      if (isStillTheirs()) storage.remove(key)
    },
  }
}

function empty(uid: string) {
  for (const key of readOwner()?.keys ?? []) Cache.clear(String(key))
  storage.removePersonal()
  storage.set(OWNER, { uid })
  person = uid
  changeHands()
}

/** Whether what the phone keeps is of somebody else than this person. */
export const isKeptForAnother = (uid: string | number) => Boolean(readOwner()?.uid) && readOwner()!.uid !== String(uid)

/** Whether it is this person's. It stays so when their login ends by itself, until they sign out or somebody else signs in. */
export const isKeptFor = (uid: string | number) => (readOwner()?.uid ?? '') === String(uid)

/** For whoever is signed in now. The store sees to it; nobody else needs to. */
export function openPersonalStore(uid: string | number) {
  if (isKeptForAnother(uid)) return empty(String(uid))
  person = String(uid)
  if (readOwner()?.uid !== person) storage.set(OWNER, { ...readOwner(), uid: person })
}

/** Whether another tab has signed somebody else in, or signed the person out for good. */
export const hasChangedHands = () => Boolean(person) && (readOwner()?.uid ?? person) !== person

/** For a tab that has let go of the former person. */
export function acceptNewOwner() {
  person = undefined
  changeHands()
}

/** For who signs out for good. */
export const clearPersonalStore = () => empty('')
