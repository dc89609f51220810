/** Runs loads one after the other. While a load waits for its turn, further calls of the same kind share it. */
export function createLoadQueue<Kind extends string>() {
  let lastLoad = Promise.resolve()
  let waitingLoads = new Map<Kind, Promise<void>>()

  return {
    enqueue(kind: Kind, load: () => Promise<void> | void) {
      const waitingLoad = waitingLoads.get(kind)
      if (waitingLoad) return waitingLoad
      const loadsAtCall = waitingLoads
      lastLoad = lastLoad.then(() => {
        if (loadsAtCall !== waitingLoads) return // cleared meanwhile
        waitingLoads.delete(kind)
        return load()
      })
      waitingLoads.set(kind, lastLoad)
      return lastLoad
    },

    /** Drops the waiting loads. The next one doesn't wait for a running one. */
    clear() {
      lastLoad = Promise.resolve()
      waitingLoads = new Map()
    },
  }
}
