import { createIdempotentCall } from './createIdempotentCall'
import { isRefusal } from './errors'
import { isFinalRefusal } from './refusals'

/** Deletes a record. A record that is gone counts as deleted, even if the reply was lost or another user deleted it first. */
export function createDeletion<Input>(key: string, { remove, isGone }: { remove: (input: Input) => Promise<unknown>, isGone: (input: Input) => Promise<boolean> }) {
  /** As `createIdempotentCall` expects it: `undefined` means that nothing was deleted. */
  const find = async (input: Input) => await isGone(input) || undefined
  return createIdempotentCall(key, {
    send: (input: Input) => remove(input).then(() => true, async (error: unknown) => {
      if (isRefusal(error) && await find(input)) return true
      throw error
    }),
    find,
    scope: JSON.stringify,
    mayArriveTwice: true,
  })
}

/** For `isGone`, where the server refuses requests for missing records. */
export const isRefused = (call: Promise<unknown>) => call.then(() => false, (error: unknown) => {
  if (isFinalRefusal(error)) return true
  throw error
})
