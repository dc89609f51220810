import { runningVersion } from '@/platform/newVersion'
import { SPARE } from '@/platform/storage'
import { userStorage } from './userStorage'

/**
 * Keeps the last content of a screen, which shows it at the next start until the server responds. Ignored after an app update,
 * which may have changed its format.
 */
export function screenSnapshot<Shown>(key: string) {
  const snapshotStorage = userStorage(key, SPARE)
  return {
    get() {
      const last = snapshotStorage.getRecord<{ version?: string, shown: Shown }>()
      return last?.version === runningVersion() ? last?.shown : undefined
    },
    set: (shown: Shown) => snapshotStorage.set({ version: runningVersion(), shown }),
  }
}
