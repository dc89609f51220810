import { ref } from 'vue'
import { canRetry, toProblem } from './problem'
import { useReload } from './useReload'

/**
 * Wraps a load for a part of a page that has no error view, such as a count. After a failure it runs again by itself.
 * The returned function never rejects.
 */
export function useBackgroundLoad(load: () => Promise<unknown>) {
  const hasFailed = ref(false)
  async function run() {
    try {
      await load()
      hasFailed.value = false
    } catch (error) {
      console.info('[screen] a part of the page could not be loaded', error)
      hasFailed.value = canRetry(await toProblem(error))
    }
  }
  useReload(run, { hasFailed: () => hasFailed.value })
  return run
}
