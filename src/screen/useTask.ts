import { computed, reactive, ref } from 'vue'
import { captureUser } from '@/platform/userSwitch'
import { invalidatePage } from './invalidatePage'
import { showError } from './showError'

interface Task<Args extends unknown[]> {
  readonly running: boolean
  /** Resolves with whether the work succeeded. */
  run: (...args: Args) => Promise<boolean>
}

interface Options {
  /** Whether the same action is running elsewhere, such as in a closed sheet. */
  isRunningElsewhere?: () => boolean
  /** Name of the action. Begins the error text for a user who has left the page by then. */
  getTaskName?: () => string
}

/**
 * Runs an action of the user, one at a time. Shows why it failed, and reloads stale data after a refusal. If the login has expired,
 * the user signs in and returns here. `failureText` is shown if neither the server nor the network gives a reason.
 */
export function useTask<Args extends unknown[]>(work: (...args: Args) => Promise<unknown>, failureText?: string, { isRunningElsewhere = () => false, getTaskName = () => '' }: Options = {}): Task<Args> {
  const busy = ref(false)
  const running = computed(() => busy.value || isRunningElsewhere())

  async function run(...args: Args) {
    if (running.value) return false
    busy.value = true
    const isSameUser = captureUser()
    try {
      await work(...args)
      return true
    } catch (error) {
      if (!isSameUser()) return false
      await showError(error, failureText, getTaskName())
      invalidatePage(error)
      return false
    } finally {
      busy.value = false
    }
  }

  return reactive({ running, run })
}
