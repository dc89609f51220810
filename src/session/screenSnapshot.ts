import { getRunningVersion } from '@/platform/newVersion'
import { EVICTABLE } from '@/platform/storage'
import { userStorage } from './userStorage'

/**
 * Keeps the last content of a screen, which shows it at the next start until the server replies. Ignored after an app
 * update, which may have changed its format.
 */
export function screenSnapshot<Shown>(key: string) {
  const snapshotStorage = userStorage(key, EVICTABLE)
  return {
    get() {
      const snapshot = snapshotStorage.getRecord<{ version?: string; shown: Shown }>()
      return snapshot?.version === getRunningVersion() ? snapshot?.shown : undefined
    },
    set: (shown: Shown) => snapshotStorage.set({ version: getRunningVersion(), shown }),
  }
}
