import { emitAppEvent } from '@/platform/events'
import { storage } from '@/platform/storage'

declare module '@/platform/events' {
  interface AppEvents {
    app_privacy_agreement_changed: { agreed: boolean }
  }
}

/** Whether the person agrees to the privacy policy. Only the boolean counts, not a text that reads like it. */
export const hasAppPrivacyConsent = () => storage.get('privacyStatus') === true

export function setAppPrivacyConsent(value: unknown) {
  const agreed = Boolean(value)
  storage.set('privacyStatus', agreed)
  if (!agreed) {
    storage.remove('uuid')
    storage.remove('APP_PERMISSION_NOTICE_ACK')
  }
  emitAppEvent('app_privacy_agreement_changed', { agreed })
  return agreed
}

export const revokeAppPrivacyConsent = () => setAppPrivacyConsent(false)
