/** The phone's own half of push. Each method takes a record and answers one, as everything does that passes Capacitor's bridge. */
interface PushPlugin {
  isSupported: () => Promise<{ supported: boolean }>
  /** Whether the person allows notifications, and whether the app may still ask. */
  getNotificationPermission: () => Promise<{ enabled: boolean, canRequest: boolean }>
  /** Done when the person has answered the system's question. */
  requestNotificationPermission: () => Promise<void>
  /** What the notification carries that was tapped last, once: a record or its JSON text. */
  consumePendingNotification: () => Promise<{ notification?: unknown } | undefined>
  /** Takes away the shown notifications whose payload has this `conversation_key`. */
  clearConversationNotification: (chat: { conversationKey: string }) => Promise<{ cleared: boolean }>
  /** Takes away all whose payload has one, and counts them. */
  clearAllChatNotifications: () => Promise<{ count: number }>
}

/**
 * The operator's own plug-in. Permission, taps and clearing don't wait for `initialize`: the app asks first whether
 * notifications are allowed, and then the person.
 */
export interface XiaomiPushPlugin extends PushPlugin {
  initialize: (app: { appId: string, appKey: string, privacyAgreed: true }) => Promise<void>
  /** Nothing until the phone is registered with the push service. */
  getRegId: () => Promise<{ regId?: string } | undefined>
  getSdkVersion: () => Promise<{ version: string }>
}

export interface ApnsPushPlugin extends PushPlugin {
  initialize: (consent: { privacyAgreed: true }) => Promise<void>
  setPrivacyConsent: (consent: { agreed: boolean }) => Promise<void>
  /** Hexadecimal digits; nothing until the phone is registered with APNs. */
  getDeviceToken: () => Promise<{ token?: string } | undefined>
  /** For what the app is signed. */
  getRegistrationInfo: () => Promise<{ environment?: unknown, bundle_id?: unknown }>
  /** Tells of every tap on one of the app's notifications. */
  addListener: (moment: 'notificationTapped', listener: () => void) => Promise<unknown>
  setBadgeCount: (badge: { count: number }) => Promise<void>
}
