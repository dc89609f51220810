import { inject, provide } from 'vue'
import type { InjectionKey } from 'vue'

/**
 * Creates a pair of provide and inject functions for state that an extra shares with its components: export const
 * [provideNotice, useNotice] = shareInRoom(createNotice)
 */
export function shareInRoom<Args extends unknown[], Shared>(create: (...args: Args) => Shared) {
  const key: InjectionKey<Shared> = Symbol(create.name)

  function provideIt(...args: Args) {
    const shared = create(...args)
    provide(key, shared)
    return shared
  }
  return [provideIt, () => inject(key)!] as const
}
