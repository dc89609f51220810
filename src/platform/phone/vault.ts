import { KeychainAccess, SecureStorage } from '@aparajita/capacitor-secure-storage'
import { answerSoon } from '../soon'
import { keepSafely } from '../storage'

/**
 * Keeps these entries in the phone's keychain: who copies the app's files mustn't get into the account. It answers late, so
 * it is read before the start; from then on the app's storage speaks for it. Where it can't be read, the person signs in again.
 */
export async function openVault(keys: readonly string[]) {
  enqueue(() => SecureStorage.setDefaultKeychainAccess(KeychainAccess.afterFirstUnlockThisDeviceOnly))
  const kept = await Promise.all(keys.map(async key => [key, await answerSoon(SecureStorage.getItem(key)) ?? null] as const))
  keepSafely(new Map(kept), {
    // One after the other: a login that is written must not overtake the logout before it.
    set: (key, text) => enqueue(() => SecureStorage.setItem(key, text)),
    remove: key => enqueue(() => SecureStorage.removeItem(key)),
  })
}

let last = Promise.resolve()

function enqueue(work: () => Promise<void>) {
  last = last.then(work).catch(error => console.warn('[vault] the phone did not keep the login', error))
}
