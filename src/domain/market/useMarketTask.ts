import { toast } from '@/platform/feedback'
import { isOnline } from '@/platform/network'
import { isLoginFailure } from '@/session/errors'
import { explainFailure } from '@/screen/problem'
import { useTask } from '@/screen/useTask'

/** A call that nobody answered has no words of its own; the screen knows better what didn't work. */
const explain = async (error: unknown, words: string) => typeof error === 'string' && await isOnline() ? words : explainFailure(error, words)

/** Says why something didn't work, unless the person is on the way to the login page. */
export async function sayWhy(error: unknown, words: string) {
  if (!isLoginFailure(error)) toast(await explain(error, words))
}

export const useMarketTask = <Args extends unknown[]>(work: (...args: Args) => Promise<unknown>, words: string) => useTask(async (...args: Args) => {
  try {
    await work(...args)
  } catch (error) {
    throw isLoginFailure(error) ? error : new Error(await explain(error, words))
  }
}, words)
