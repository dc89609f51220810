import { isRefusal } from './errors'
import { createOperation } from './operation'

/**
 * Deletes what can't be got back. What is gone then was deleted: also when the answer to that got lost, or when somebody
 * was faster.
 */
export function createDeletion<What>(key: string, { remove, isGone }: { remove: (what: What) => Promise<unknown>, isGone: (what: What) => Promise<boolean> }) {
  const find = async (what: What) => await isGone(what) || undefined
  return createOperation(key, {
    send: (what: What) => remove(what).then(() => true, async (error: unknown) => {
      if (isRefusal(error) && await find(what)) return true
      throw error
    }),
    find,
    about: JSON.stringify,
  })
}

/** For calls that refuse what isn't there. */
export const isRefused = (call: Promise<unknown>) => call.then(() => false, (error: unknown) => {
  if (isRefusal(error)) return true
  throw error
})
