import { reactive, ref, shallowRef } from 'vue'
import { useCurrent } from '@/screen/useCurrent'

/**
 * One of several things that a page loads side by side, each painted when its own answer comes.
 * A failed load leaves what was there: it tells nothing about what the person owns.
 */
export function usePart<Data>(ask: () => Promise<Data>, onFailure?: (error: unknown) => void) {
  const data = shallowRef<Data>()
  /** Waits for its first answer, good or bad. */
  const waiting = ref(true)
  const current = useCurrent()

  async function load(): Promise<void> {
    const wanted = current.begin()
    waiting.value = data.value === undefined
    try {
      const answer = await ask()
      if (wanted.isOutdatedByLogin()) return await load()
      if (!wanted()) return
      data.value = answer
    } catch (error) {
      if (wanted.isOutdatedByLogin()) return await load()
      if (!wanted()) return
      onFailure?.(error)
    }
    waiting.value = false
  }

  /** Knows better than an answer that is still under way. */
  function put(known?: Data) {
    current.cancel()
    data.value = known
    waiting.value = false
  }

  /** For who is signed out: there is nothing to load. */
  const clear = () => put()

  /** Asks once more for what a first load hasn't brought. */
  const retry = () => { if (data.value === undefined && !waiting.value) void load() }

  return reactive({ data, waiting, load, retry, put, clear })
}
