import { getServerTime } from '@/platform/serverTime'
import { storage } from '@/platform/storage'

/** The login's token. */
export const LOGIN_STATUS = 'LOGIN_STATUS'
/** When the login expires, in seconds since 1970. */
export const EXPIRES_TIME = 'EXPIRES_TIME'
export const UID = 'UID'
export const USER_INFO = 'USER_INFO'
/** Nothing in this app writes this entry. It is only removed with the login. */
export const STATE_R_KEY = 'STATE_R_KEY'

/** The id of the signed-in user, as stored on the phone. */
export function getStoredUid() {
  const uid = Cache.get(UID)
  return typeof uid === 'number' || typeof uid === 'string' ? uid : undefined
}

const getExpiryKey = (key: string) => `${key}:until`

/**
 * Storage entries that can expire. The expiry time has a key of its own, because other code reads the values directly.
 */
export const Cache = {
  /** With `asRecord`, also parses JSON text, and returns only records. */
  get<T = unknown>(key: string, asRecord = false): T | undefined {
    const expiresAt = storage.get(getExpiryKey(key))
    if (typeof expiresAt === 'number' && Date.now() >= expiresAt) Cache.clear(key)
    const value = storage.get(key)
    return (asRecord ? toRecord(value) : value) as T | undefined
  },

  getText(key: string) {
    const value = Cache.get(key)
    return typeof value === 'string' ? value : ''
  },

  set(key: string, value: unknown, seconds?: number) {
    storage.set(key, value)
    if (seconds) storage.set(getExpiryKey(key), Date.now() + seconds * 1000)
    else storage.remove(getExpiryKey(key))
  },

  clear(key: string) {
    storage.remove(key)
    storage.remove(getExpiryKey(key))
  },

  /** In whole seconds, by the server's clock. */
  time: () => Math.round(getServerTime() / 1000),
}

function toRecord(value: unknown) {
  let record = value
  if (typeof value === 'string') {
    try {
      record = JSON.parse(value)
    } catch {
      return undefined
    }
  }
  return record !== null && typeof record === 'object' ? record : undefined
}
