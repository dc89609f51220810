import { reactive, ref } from 'vue'
import { answerFailure } from './answerFailure'

interface Task<Args extends unknown[]> {
  readonly running: boolean
  /** Answers whether it went well. */
  run: (...args: Args) => Promise<boolean>
}

/**
 * Something that a tap starts: one at a time, and a failure says why. What was typed stays where it is.
 * When the login turns out to be over, the person signs in and comes back here.
 */
export function useTask<Args extends unknown[]>(work: (...args: Args) => Promise<unknown>, fallback?: string): Task<Args> {
  const running = ref(false)

  async function run(...args: Args) {
    if (running.value) return false
    running.value = true
    try {
      await work(...args)
      return true
    } catch (error) {
      await answerFailure(error, fallback)
      return false
    } finally {
      running.value = false
    }
  }

  return reactive({ running, run })
}
