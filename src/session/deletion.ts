import { createIdempotentCall } from './createIdempotentCall'
import { isRefusal } from './errors'

/** Deletes a record. A record that is gone counts as deleted, even if the response was lost or another user deleted it first. */
export function createDeletion<What>(key: string, { remove, isGone }: { remove: (what: What) => Promise<unknown>, isGone: (what: What) => Promise<boolean> }) {
  const find = async (what: What) => await isGone(what) || undefined
  return createIdempotentCall(key, {
    send: (what: What) => remove(what).then(() => true, async (error: unknown) => {
      if (isRefusal(error) && await find(what)) return true
      throw error
    }),
    find,
    scope: JSON.stringify,
  })
}

/** For `isGone`, where the server refuses requests for missing records. */
export const isRefused = (call: Promise<unknown>) => call.then(() => false, (error: unknown) => {
  if (isRefusal(error)) return true
  throw error
})
