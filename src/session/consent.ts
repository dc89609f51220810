import { readonly, ref } from 'vue'
import { emitAppEvent, useAppEvent } from '@/platform/events'
import { showModal } from '@/platform/feedback'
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

/** For what needs the consent: who has withdrawn it can agree again. Answers whether they do. */
export async function askForConsent() {
  if (hasAppPrivacyConsent()) return true
  const { confirm } = await showModal({
    title: '隐私授权提示',
    content: '请先阅读并同意《隐私政策》，再使用涉及个人信息的权限或能力。',
    confirmText: '同意并继续',
  })
  return confirm && setAppPrivacyConsent(true)
}

/** The same as `hasAppPrivacyConsent`, for a view that follows it. */
export function useConsent() {
  const agreed = ref(hasAppPrivacyConsent())
  useAppEvent('app_privacy_agreement_changed', (change) => { agreed.value = change.agreed })
  return readonly(agreed)
}

export const revokeAppPrivacyConsent = () => setAppPrivacyConsent(false)
