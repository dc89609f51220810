import type { ApnsPushPlugin } from '@/platform/push'
import type { PushAdapter } from './adapter'
import { normalizePushPayload } from './payload'

const MAX_BADGE = 2 ** 31 - 1

/** Only iPhones have a badge, and a plug-in that stores the consent. */
export interface ApnsAdapter extends PushAdapter {
  setPrivacyConsent: (agreed: boolean) => Promise<unknown>
  syncBadgeCount: (count: number) => Promise<unknown>
}

export function createApnsAdapter(plugin: ApnsPushPlugin, onTap: () => void): ApnsAdapter {
  async function getNotificationPermission() {
    const { enabled, canRequest } = await plugin.getNotificationPermission()
    if (typeof enabled !== 'boolean' || typeof canRequest !== 'boolean')
      throw new Error('APNs notification permission is unavailable')
    return { enabled, canRequest }
  }

  return {
    isSupported: async () => (await plugin.isSupported()).supported === true,

    async initialize() {
      await plugin.addListener('notificationTapped', onTap)
      await plugin.initialize({ privacyAgreed: true }) // runs only after the user's consent
    },

    getNotificationPermission,
    requestNotificationPermission: async () => plugin.requestNotificationPermission(),

    /** Also accepts a token in the form `<0A1B 2C3D>`. */
    async getRegistrationId() {
      const token = String((await plugin.getDeviceToken())?.token ?? '')
        .replace(/[<>\s]/g, '')
        .toLowerCase()
      return /^([0-9a-f]{2})+$/.test(token) ? token : ''
    },

    getSdkVersion: async () => 'apns-native/1.0.0',

    async getRegistrationContext() {
      const { environment, bundle_id } = await plugin.getRegistrationInfo()
      if (environment !== 'sandbox' && environment !== 'production')
        throw new Error('APNs environment must match the signed provisioning profile')
      if (typeof bundle_id !== 'string' || !bundle_id.trim()) throw new Error('APNs bundle_id is missing')
      const { enabled } = await getNotificationPermission()
      return { environment, bundle_id, notifications_enabled: enabled }
    },

    consumePendingNotification: async () =>
      normalizePushPayload((await plugin.consumePendingNotification())?.notification),
    clearConversationNotification: async conversationKey =>
      (await plugin.clearConversationNotification({ conversationKey })).cleared,
    clearAllChatNotifications: async () => (await plugin.clearAllChatNotifications()).count,

    setPrivacyConsent: async agreed => plugin.setPrivacyConsent({ agreed }),

    async syncBadgeCount(count) {
      if (Number.isInteger(count) && count >= 0 && count <= MAX_BADGE) await plugin.setBadgeCount({ count })
    },
  }
}
