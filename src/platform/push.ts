/**
 * Push notifications. Every method takes a record and returns one, because Capacitor's bridge transfers nothing else.
 */
interface PushPlugin {
  isSupported: () => Promise<{ supported: boolean }>
  /** Whether the user allows notifications, and whether the app may still ask. */
  getNotificationPermission: () => Promise<{ enabled: boolean; canRequest: boolean }>
  /** Resolves when the user has answered the system's question. */
  requestNotificationPermission: () => Promise<void>
  /** Returns the payload of the last tapped notification, once. It is a record or JSON text. */
  consumePendingNotification: () => Promise<{ notification?: unknown } | undefined>
  /** Removes shown notifications whose payload has this `conversation_key`. */
  clearConversationNotification: (chat: { conversationKey: string }) => Promise<{ cleared: boolean }>
  /** Removes all notifications with a `conversation_key`. Resolves with their number. */
  clearAllChatNotifications: () => Promise<{ count: number }>
}

/**
 * The operator's own plug-in. Permission, taps and clearing must work before `initialize`, because the app asks the
 * user for permission first.
 */
export interface XiaomiPushPlugin extends PushPlugin {
  initialize: (app: { appId: string; appKey: string; privacyAgreed: true }) => Promise<void>
  /** Resolves without an id until the phone is registered with the push service. */
  getRegId: () => Promise<{ regId?: string } | undefined>
  getSdkVersion: () => Promise<{ version: string }>
}

export interface ApnsPushPlugin extends PushPlugin {
  initialize: (consent: { privacyAgreed: true }) => Promise<void>
  setPrivacyConsent: (consent: { agreed: boolean }) => Promise<void>
  /** Hexadecimal digits. Missing until the phone is registered with APNs. */
  getDeviceToken: () => Promise<{ token?: string } | undefined>
  /** The environment and the bundle id with which the app is signed. */
  getRegistrationInfo: () => Promise<{ environment?: unknown; bundle_id?: unknown }>
  /** Runs on every tap on a notification of the app. */
  addListener: (eventName: 'notificationTapped', listener: () => void) => Promise<unknown>
  setBadgeCount: (badge: { count: number }) => Promise<void>
}
