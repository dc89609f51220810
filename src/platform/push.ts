import { getPlugin } from './plugins'

/** A native plug-in may answer at once or later. */
type Answer<T = unknown> = T | Promise<T>

interface PushPlugin {
  isSupported: () => Answer<boolean>
  /** Answers `enabled`, whether the person allows notifications, and `canRequest`, whether the app may still ask. */
  getNotificationPermission: () => Answer
  /** Done when the person has answered the system's question. */
  requestNotificationPermission: () => Answer
  /** The notification that was tapped last, once. */
  consumePendingNotification: () => Answer
}

export interface XiaomiPushPlugin extends PushPlugin {
  initialize: (app: { appId: string, appKey: string, privacyAgreed: true }) => Answer
  /** Empty until the phone is registered with the push service. */
  getRegId: () => Answer
  getSdkVersion: () => Answer<string>
  clearConversationNotification?: (conversationKey: string) => Answer<boolean>
  clearAllChatNotifications?: () => Answer<number>
}

export interface ApnsPushPlugin extends PushPlugin {
  initialize: (privacyAgreed: true) => Answer
  setPrivacyConsent: (agreed: boolean) => Answer
  /** Hexadecimal digits; empty until the phone is registered with APNs. */
  getDeviceToken: () => Answer
  /** Answers the `environment` that the app is signed for and its `bundle_id`. */
  getRegistrationInfo: () => Answer
  /** Called on every tap on one of the app's notifications. */
  setNotificationListener: (listener: () => void) => Answer
  setBadgeCount: (count: number) => Answer
  clearConversationNotification: (conversationKey: string) => Answer<boolean>
  clearAllChatNotifications: () => Answer<number>
}

interface PushPlugins {
  orvappXiaomiPush: XiaomiPushPlugin
  orvappApnsPush: ApnsPushPlugin
}

/** A browser has none. */
export const getPushPlugin = <Name extends keyof PushPlugins>(name: Name) => getPlugin<PushPlugins[Name]>(name)
