import { inject, provide } from 'vue'
import type { InjectionKey } from 'vue'

/**
 * Creates a pair of provide and inject functions for state that an extra (a file in `extras/`) shares with its
 * components:
 *
 *   export const [provideAnnouncement, useAnnouncement] = createInjectionState(createAnnouncement)
 */
export function createInjectionState<Args extends unknown[], Shared>(createState: (...args: Args) => Shared) {
  const key: InjectionKey<Shared> = Symbol(createState.name)

  function provideState(...args: Args) {
    const shared = createState(...args)
    provide(key, shared)
    return shared
  }
  return [provideState, () => inject(key)!] as const
}
