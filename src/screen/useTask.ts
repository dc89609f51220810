import { computed, reactive, ref, shallowReactive } from 'vue'
import { captureUser } from '@/platform/userSwitch'
import { invalidateIfLeft, invalidatePage } from './invalidatePage'
import { showError } from './showError'

interface Task<Args extends unknown[]> {
  readonly running: boolean
  /** With the option `key`: whether it is running for this row, here or on another page. */
  isRunning: (...args: Args) => boolean
  /** Resolves with whether the work succeeded. */
  run: (...args: Args) => Promise<boolean>
}

interface Options<Args extends unknown[]> {
  /**
   * For an action on the rows of a list: names the action and the row, such as `delete address 12`. It then runs for
   * several rows at once. A text names an action of the whole page. It runs only once, also if the user leaves the page
   * meanwhile and opens it again.
   */
  key?: string | ((...args: Args) => string)
  /** Whether the same action is running elsewhere, such as in a closed sheet. */
  isRunningElsewhere?: () => boolean
  /** Name of the action. Begins the error text for a user who has left the page by then. */
  getTaskName?: () => string
}

/** The keys of all running tasks that have one. */
const runningKeys = shallowReactive(new Set<string>())

/**
 * Runs an action of the user, one at a time, or one per row (`key`). Shows why it failed, and reloads stale data after
 * a refusal. If the login has expired, the user signs in and returns here. `failureText` is shown if neither the server
 * nor the network gives a reason.
 */
export function useTask<Args extends unknown[]>(
  work: (...args: Args) => Promise<unknown>,
  failureText?: string,
  { key, isRunningElsewhere = () => false, getTaskName = () => '' }: Options<Args> = {},
): Task<Args> {
  const runningCount = ref(0)
  const running = computed(
    () => runningCount.value > 0 || isRunningElsewhere() || (typeof key === 'string' && runningKeys.has(key)),
  )
  const isRunning = (...args: Args) => (typeof key === 'function' ? runningKeys.has(key(...args)) : running.value)

  async function run(...args: Args) {
    if (isRunning(...args)) return false
    const runningKey = typeof key === 'function' ? key(...args) : key
    if (runningKey) runningKeys.add(runningKey)
    runningCount.value += 1
    const isSameUser = captureUser()
    try {
      await invalidateIfLeft(() => work(...args))
      return true
    } catch (error) {
      if (!isSameUser()) return false
      await showError(error, failureText, getTaskName())
      invalidatePage(error)
      return false
    } finally {
      runningCount.value -= 1
      if (runningKey) runningKeys.delete(runningKey)
    }
  }

  return reactive({ running, isRunning, run })
}
