import { KeychainAccess, SecureStorage } from '@aparajita/capacitor-secure-storage'
import { moveToVault } from '../storage'
import { withPluginTimeout } from '../withPluginTimeout'

/**
 * Moves these entries to the phone's keychain, so that a copy of the app's files doesn't give access to the account.
 * The keychain is slow, so it is read once before the start, and `storage` then holds the values. If it can't be read,
 * the user signs in again.
 */
export async function openVault(keys: readonly string[]) {
  enqueue(() => SecureStorage.setDefaultKeychainAccess(KeychainAccess.afterFirstUnlockThisDeviceOnly))
  const entries = await Promise.all(
    keys.map(async key => [key, (await withPluginTimeout(SecureStorage.getItem(key))) ?? null] as const),
  )
  moveToVault(new Map(entries), {
    // Writes run one after another, because a new login must not overtake the logout before it.
    set: (key, text) => enqueue(() => SecureStorage.setItem(key, text)),
    remove: key => enqueue(() => SecureStorage.removeItem(key)),
  })
}

let queue = Promise.resolve()

function enqueue(work: () => Promise<void>) {
  queue = queue.then(work).catch(error => console.warn('[vault] writing to the keychain failed', error))
}
