import type { XiaomiPushPlugin } from '@/platform/push'
import type { PushAdapter } from './adapter'

export function createXiaomiAdapter(plugin: XiaomiPushPlugin, app: { appId: string; appKey: string }): PushAdapter {
  return {
    isSupported: async () => (await plugin.isSupported()).supported === true,
    initialize: async () => plugin.initialize({ ...app, privacyAgreed: true }), // runs only after the user's consent
    getNotificationPermission: async () => plugin.getNotificationPermission(),
    requestNotificationPermission: async () => plugin.requestNotificationPermission(),
    getRegistrationId: async () => (await plugin.getRegId())?.regId?.trim() ?? '',
    getSdkVersion: async () => (await plugin.getSdkVersion()).version,
    consumePendingNotification: async () => (await plugin.consumePendingNotification())?.notification,
    clearConversationNotification: async conversationKey =>
      (await plugin.clearConversationNotification({ conversationKey })).cleared,
    clearAllChatNotifications: async () => (await plugin.clearAllChatNotifications()).count,
  }
}
