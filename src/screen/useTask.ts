import { computed, reactive, ref } from 'vue'
import { holdOn } from '@/platform/hands'
import { answerFailure } from './answerFailure'
import { tellOutdated } from './outdated'

interface Task<Args extends unknown[]> {
  readonly running: boolean
  /** Answers whether it went well. */
  run: (...args: Args) => Promise<boolean>
}

/**
 * Something that a tap starts: one at a time, and a failure says why. What was typed stays where it is; what else the page
 * shows is read anew after a refusal.
 * When the login turns out to be over, the person signs in and comes back here. `isRunningElsewhere` tells whether the
 * same goes on from another place already, such as a sheet that was closed. `about` runs after a failure: see `answerFailure`.
 */
export function useTask<Args extends unknown[]>(work: (...args: Args) => Promise<unknown>, fallback?: string, isRunningElsewhere = () => false, about = () => ''): Task<Args> {
  const busy = ref(false)
  const running = computed(() => busy.value || isRunningElsewhere())

  async function run(...args: Args) {
    if (running.value) return false
    busy.value = true
    const isSamePerson = holdOn()
    try {
      await work(...args)
      return true
    } catch (error) {
      if (!isSamePerson()) return false
      await answerFailure(error, fallback, about())
      tellOutdated(error)
      return false
    } finally {
      busy.value = false
    }
  }

  return reactive({ running, run })
}
