import { storage } from '@/platform/storage'
import { hasAppPrivacyConsent } from '@/session/consent'
import { useAppStore } from '@/session/store'

/** Only with consent, the device has an id for the server. */
export function updateDeviceId() {
  useAppStore().SETUUID(hasAppPrivacyConsent() ? storage.getText('uuid') || String(Date.now()) : '')
}
