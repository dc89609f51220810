import { runningVersion } from '@/platform/newVersion'
import { SPARE } from '@/platform/storage'
import { personal } from './personalStore'

/**
 * What a screen has shown last, as it was drawn: it stands there at the next start until the server answers. Another version
 * of the app may draw something else, and begins without it.
 */
export function lastShown<Shown>(key: string) {
  const kept = personal(key, SPARE)
  return {
    get() {
      const last = kept.getRecord<{ version?: string, shown: Shown }>()
      return last?.version === runningVersion() ? last?.shown : undefined
    },
    set: (shown: Shown) => kept.set({ version: runningVersion(), shown }),
  }
}
