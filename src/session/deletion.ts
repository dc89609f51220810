import { createIdempotentCall } from './createIdempotentCall'
import { isRefusal } from './errors'
import { isFinalRefusal } from './refusals'

interface DeletionOptions<Input> {
  remove: (input: Input) => Promise<unknown>
  isGone: (input: Input) => Promise<boolean>
}

/**
 * Deletes a record. A record that is gone counts as deleted, even if the reply was lost or another user deleted it
 * first.
 */
export function createDeletion<Input>(key: string, { remove, isGone }: DeletionOptions<Input>) {
  /** As `createIdempotentCall` expects it: `undefined` means that nothing was deleted. */
  const find = async (input: Input) => (await isGone(input)) || undefined
  return createIdempotentCall(key, {
    async send(input: Input) {
      try {
        await remove(input)
      } catch (error) {
        const isGoneAlready = isRefusal(error) && (await isGone(input))
        if (!isGoneAlready) throw error
      }
      return true
    },
    find,
    scope: JSON.stringify,
    mayArriveTwice: true,
  })
}

/** Whether a record is gone, where the server refuses requests for missing ones. `call` reads the record. */
export const isRefused = (call: Promise<unknown>) =>
  call.then(
    () => false,
    (error: unknown) => {
      if (isFinalRefusal(error)) return true
      throw error
    },
  )
