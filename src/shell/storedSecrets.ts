import { PERSONAL, storage } from '@/platform/storage'

/** Storage keys under which earlier versions have stored identity card numbers. */
const PLACES = /^(?:operation_order|operation_store_application|form_store_application_.*|form_profile_own|USER_INFO|userInfo)$/

/** A reviver for `JSON.parse`. A draft's `start` is JSON within JSON. */
function clean(name: string, value: unknown): unknown {
  if (typeof value !== 'string') return value
  if (name === 'start' && value.startsWith('{')) return JSON.stringify(JSON.parse(value, clean))
  return name === 'card_id' || /^\d{14,17}[\dX]$/i.test(value) ? '' : value
}

/** Removes identity card numbers. Other input and unresolved requests stay. */
export function removeStoredSecrets() {
  for (const key of storage.keys().filter(key => PLACES.test(key))) {
    try {
      const before = JSON.stringify(storage.get(key) ?? null)
      const after = JSON.stringify(JSON.parse(before, clean))
      if (after !== before) storage.set(key, JSON.parse(after), PERSONAL)
    } catch {
      storage.remove(key) // invalid JSON, which no part of the app can read
    }
  }
}
