import { KeychainAccess, SecureStorage } from '@aparajita/capacitor-secure-storage'
import { answerSoon } from '../soon'
import { keepSafely } from '../storage'

/** The login. Whoever copies the app's files mustn't get into the account. */
const SAFE_KEYS = ['LOGIN_STATUS']

/**
 * The phone's keychain answers late, so it is read before the start; from then on the app's storage speaks for it. Where it
 * can't be read, the person signs in again.
 */
export async function openVault() {
  enqueue(() => SecureStorage.setDefaultKeychainAccess(KeychainAccess.afterFirstUnlockThisDeviceOnly))
  const kept = await Promise.all(SAFE_KEYS.map(async key => [key, await answerSoon(SecureStorage.getItem(key)) ?? null] as const))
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
