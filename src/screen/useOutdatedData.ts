/** Milliseconds. A reply that comes sooner replaces the old data directly, without a loading state in between. */
const GRACE_PERIOD = 200

/**
 * After a new query, such as another tab or keyword, the shown data answers a question that nobody asks any more.
 * `clear` removes it as soon as the reply takes longer than a moment.
 */
export function useOutdatedData(clear: () => void) {
  let timer: ReturnType<typeof setTimeout> | undefined

  /** The new data has replaced it. */
  function forget() {
    clearTimeout(timer)
    timer = undefined
  }
  /** Removes the data now, if it is outdated: there will be no reply. */
  function remove() {
    if (timer === undefined) return
    forget()
    clear()
  }

  return {
    /** Call it when the new query begins. */
    markOutdated() {
      timer ??= setTimeout(remove, GRACE_PERIOD)
    },
    isOutdated: () => timer !== undefined,
    forget,
    remove,
  }
}
