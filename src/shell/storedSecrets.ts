import { PERSONAL, storage } from '@/platform/storage'

/** Storage keys under which earlier versions have stored identity card numbers. */
const KEYS_WITH_SECRETS = /^(?:operation_order|operation_store_application|form_store_application_.*|form_profile_own|USER_INFO|userInfo)$/

/** A company's numbers in an order's invoice. They can look like identity card numbers, but are kept. */
const INVOICE_NUMBERS = ['duty_paragraph', 'bank_code']

/**
 * A reviver for `JSON.parse`: replaces an identity card number by an empty text. The number is recognized by its field `card_id`, or by
 * its 15 to 18 digits, the last of which may be an X. A draft's `start` is JSON within JSON.
 */
function removeIdentityNumber(name: string, value: unknown): unknown {
  if (typeof value !== 'string') return value
  if (name === 'start' && value.startsWith('{')) return JSON.stringify(JSON.parse(value, removeIdentityNumber))
  if (INVOICE_NUMBERS.includes(name)) return value
  return name === 'card_id' || /^\d{14,17}[\dX]$/i.test(value) ? '' : value
}

/** Removes identity card numbers that earlier versions have stored. All other stored data stays. */
export function removeStoredSecrets() {
  for (const key of storage.keys().filter(key => KEYS_WITH_SECRETS.test(key))) {
    try {
      const before = JSON.stringify(storage.get(key) ?? null)
      const after = JSON.stringify(JSON.parse(before, removeIdentityNumber))
      if (after !== before) storage.set(key, JSON.parse(after), PERSONAL)
    } catch {
      storage.remove(key) // invalid JSON, which no part of the app can read
    }
  }
}
