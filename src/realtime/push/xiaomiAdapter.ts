import type { XiaomiPushPlugin } from '@/platform/push'
import type { PushAdapter } from './adapter'

export function createXiaomiAdapter(plugin: XiaomiPushPlugin, app: { appId: string, appKey: string }): PushAdapter {
  return {
    isSupported: async () => await plugin.isSupported() === true,
    initialize: async () => plugin.initialize({ ...app, privacyAgreed: true }),
    getNotificationPermission: async () => plugin.getNotificationPermission(),
    requestNotificationPermission: async () => plugin.requestNotificationPermission(),
    getRegistrationId: async () => String(await plugin.getRegId() || '').trim(),
    getSdkVersion: async () => plugin.getSdkVersion(),
    consumePendingNotification: async () => plugin.consumePendingNotification(),
    clearConversationNotification: async key => await plugin.clearConversationNotification?.(key) ?? false,
    clearAllChatNotifications: async () => await plugin.clearAllChatNotifications?.() ?? 0,
  }
}
