import { readonly, ref, watch } from 'vue'
import { emitAppEvent, useAppEvent } from '@/platform/events'
import { showModal } from '@/platform/feedback'
import { openPage, pages, topPage } from '@/platform/pages'
import type { Page } from '@/platform/pages'
import { storage } from '@/platform/storage'

declare module '@/platform/events' {
  interface AppEvents {
    app_privacy_agreement_changed: { agreed: boolean }
  }
}

/** Whether the user has accepted the privacy policy. Only the boolean counts, not the text "true". */
export const hasAppPrivacyConsent = () => storage.get('privacyStatus') === true

export function setAppPrivacyConsent(value: unknown) {
  const agreed = Boolean(value)
  storage.set('privacyStatus', agreed)
  if (!agreed) {
    storage.remove('uuid') // the id of this device
    storage.remove('APP_PERMISSION_NOTICE_ACK') // whether the user has read why the app needs the location
  }
  emitAppEvent('app_privacy_agreement_changed', { agreed })
  return agreed
}

/**
 * For actions that need consent. Asks for it unless it was given, and again after the user has read the policy.
 * Resolves with whether they agree.
 */
export async function askForConsent(): Promise<boolean> {
  if (hasAppPrivacyConsent()) return true
  const page = topPage()
  let isReading = false
  const { confirm } = await showModal({
    title: '隐私授权提示',
    content: '请先阅读并同意《隐私政策》，再使用涉及个人信息的权限或能力。',
    link: {
      text: '《隐私政策》',
      open() {
        isReading = true
        // The privacy policy. Opening a page closes the dialog.
        void openPage('/pages/users/privacy/index', { type: 3 })
      },
    },
    confirmText: '同意并继续',
  })
  if (isReading) return (await waitUntilOnTop(page)) && askForConsent()
  return confirm && setAppPrivacyConsent(true)
}

/** Resolves when the given page is on top again, with `false` if it was closed. */
const waitUntilOnTop = (page?: Page) =>
  new Promise<boolean>(resolve => {
    const stop = watch(topPage, top => {
      if (page && top !== page && pages.value.includes(page)) return
      stop()
      resolve(top === page)
    })
  })

/** The reactive form of `hasAppPrivacyConsent`. */
export function useConsent() {
  const agreed = ref(hasAppPrivacyConsent())
  useAppEvent('app_privacy_agreement_changed', change => {
    agreed.value = change.agreed
  })
  return readonly(agreed)
}

export const revokeAppPrivacyConsent = () => setAppPrivacyConsent(false)
