import { storage } from '@/platform/storage'
import { hasAppPrivacyConsent } from '@/session/consent'
import { useAppStore } from '@/session/store'

/** Gives the device an id for the server, or removes it if the user has given no consent. */
export function setOrRemoveDeviceId() {
  useAppStore().SETUUID(hasAppPrivacyConsent() ? storage.getText('uuid') || String(Date.now()) : '')
}
