import { onScopeDispose } from 'vue'

/**
 * Events between folders that mustn't import one another. Declare an event beside the code that emits it:
 *
 *   declare module '@/platform/events' { interface AppEvents { socket_open: void } }
 */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface AppEvents {}

type Name = keyof AppEvents
type Listener = (payload: never) => void

const listeners = new Map<string, Set<Listener>>()

export function emitAppEvent<N extends Name>(name: N, ...[payload]: AppEvents[N] extends void ? [] : [AppEvents[N]]) {
  const currentListeners = [...(listeners.get(name) ?? [])] // a copy, without those that are added meanwhile
  for (const listener of currentListeners) {
    try {
      listener(payload as never)
    } catch (error) {
      console.error(`[events] a listener of ${name} failed`, error)
    }
  }
}

/** Returns a function that stops listening. */
export function onAppEvent<N extends Name>(name: N, listener: (payload: AppEvents[N]) => void) {
  const nameListeners = listeners.get(name) ?? new Set()
  listeners.set(name, nameListeners.add(listener as Listener))
  return () => {
    nameListeners.delete(listener as Listener)
  }
}

/** Listens for as long as the component or scope lives. */
export function useAppEvent<N extends Name>(name: N, listener: (payload: AppEvents[N]) => void) {
  onScopeDispose(onAppEvent(name, listener))
}
