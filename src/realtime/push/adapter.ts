/** The functions of every push service. */
export interface PushAdapter {
  isSupported: () => Promise<boolean>
  /** Registers with the service. Call it only after the user has accepted the privacy policy. */
  initialize: () => Promise<unknown>
  /** Whether the user allows notifications, and whether the app may still ask. */
  getNotificationPermission: () => Promise<{ enabled: boolean; canRequest: boolean }>
  requestNotificationPermission: () => Promise<unknown>
  /** The service's token for this phone. Empty while there is none. */
  getRegistrationId: () => Promise<string>
  getSdkVersion: () => Promise<string>
  /** Further data about the registration that the server needs. */
  getRegistrationContext?: () => Promise<RegistrationContext>
  /** Returns the last tapped notification, once. */
  consumePendingNotification: () => Promise<unknown>
  /** Returns whether there was one. The key is such as `chat.private.4`. */
  clearConversationNotification: (conversationKey: string) => Promise<boolean>
  /** Returns how many notifications were removed. */
  clearAllChatNotifications: () => Promise<number>
}

interface RegistrationContext {
  environment: 'sandbox' | 'production'
  bundle_id: string
  notifications_enabled: boolean
}
