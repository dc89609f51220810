import { storage } from '@/platform/storage'
import { hasAppPrivacyConsent } from '@/session/consent'
import { useAppStore } from '@/session/store'

/** The device has a name for the server as long as the person agrees, and loses it with the consent. */
export function updateDeviceId() {
  useAppStore().SETUUID(hasAppPrivacyConsent() ? storage.getText('uuid') || String(Date.now()) : '')
}
