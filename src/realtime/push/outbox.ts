import { storage } from '@/platform/storage'
import { createUuid } from '@/platform/uuid'

/**
 * A request about this phone's notifications that the server hasn't replied to yet. Its fields are stored and sent, so
 * their names can't change.
 */
export interface PushOperation {
  /** The same for every attempt, so that the server recognises a repeated request. */
  operation_id: string
  /**
   * `report` sends the phone's push token. `bind` makes the phone get a user's notifications, and `unbind` ends this.
   */
  operation: 'report' | 'bind' | 'unbind'
  body: Record<string, unknown>
  /** How often it has failed. */
  attempt: number
  next_retry_at: number
  /** The user whom a bind or an unbind is for. */
  subject_uid?: string
}

const STORAGE_KEY = 'PUSH_OPERATION_OUTBOX'
const RETRY_DELAYS_MS = [5000, 30_000, 120_000, 600_000]

const isExhausted = ({ attempt }: PushOperation) => attempt > RETRY_DELAYS_MS.length

/**
 * Requests that the server hasn't confirmed yet. They are only kept in the storage, so that a restart of the app loses
 * none.
 */
export const outbox = {
  list(): PushOperation[] {
    const stored = storage.get(STORAGE_KEY)
    return Array.isArray(stored) ? stored.filter(isOperation) : []
  },

  find: (operation: PushOperation['operation']) => outbox.list().find(queued => queued.operation === operation),

  enqueue(operation: PushOperation['operation'], body: object, subject_uid?: string): PushOperation {
    const operation_id = `push-${operation}-${createUuid()}`
    const queued = {
      operation_id,
      operation,
      body: { operation_id, ...body },
      attempt: 0,
      next_retry_at: Date.now(),
      subject_uid,
    }
    storage.set(STORAGE_KEY, [...outbox.list(), queued])
    return queued
  },

  /**
   * Delays the next attempt, each time for longer. After the last one, the request waits for the next start of the app.
   */
  postpone(id: string) {
    const postponeOne = (queued: PushOperation) => {
      const { attempt } = queued
      return { ...queued, attempt: attempt + 1, next_retry_at: Date.now() + (RETRY_DELAYS_MS[attempt] ?? 0) }
    }
    const operations = outbox.list().map(queued => (queued.operation_id === id ? postponeOne(queued) : queued))
    storage.set(STORAGE_KEY, operations)
  },

  /** Returns whether the request was still there. */
  remove(id: string) {
    const queued = outbox.list()
    const remaining = queued.filter(({ operation_id }) => operation_id !== id)
    storage.set(STORAGE_KEY, remaining)
    return remaining.length < queued.length
  },

  keepOnly(isWanted: (queued: PushOperation) => boolean) {
    storage.set(STORAGE_KEY, outbox.list().filter(isWanted))
  },

  /** Call it at the start of the app. Requests that have used up all attempts get new ones. */
  resetExhausted() {
    const reset = (queued: PushOperation) => ({ ...queued, attempt: 0, next_retry_at: Date.now() })
    const operations = outbox.list().map(queued => (isExhausted(queued) ? reset(queued) : queued))
    storage.set(STORAGE_KEY, operations)
  },
}

/** Milliseconds until the request may be sent. `Infinity` if it waits for the next start of the app. */
export function timeToRetry(operation: PushOperation) {
  if (isExhausted(operation)) return Infinity
  const wait = operation.next_retry_at - Date.now()
  const clockWasSetBack = wait > Math.max(...RETRY_DELAYS_MS)
  return clockWasSetBack ? 0 : Math.max(0, wait)
}

function isOperation(stored: Partial<PushOperation> | null): stored is PushOperation {
  return (
    typeof stored?.operation_id === 'string' &&
    ['report', 'bind', 'unbind'].includes(stored.operation!) &&
    typeof stored.body === 'object' &&
    stored.body !== null &&
    Number.isInteger(stored.attempt) &&
    Number.isFinite(stored.next_retry_at)
  )
}
