/** What the app asks of a push service, the same for each. */
export interface PushAdapter {
  isSupported: () => Promise<boolean>
  /** Starts the registration with the service; only for a person who has agreed to the privacy policy. */
  initialize: () => Promise<unknown>
  getNotificationPermission: () => Promise<unknown>
  requestNotificationPermission: () => Promise<unknown>
  /** The token under which the service knows this phone; empty while there is none. */
  getRegistrationId: () => Promise<string>
  getSdkVersion: () => Promise<string>
  /** What the server must know of the registration besides its token. */
  getRegistrationContext?: () => Promise<RegistrationContext>
  consumePendingNotification: () => Promise<unknown>
  clearConversationNotification: (conversationKey: string) => Promise<boolean>
  clearAllChatNotifications: () => Promise<number>
}

interface RegistrationContext {
  environment: 'sandbox' | 'production'
  bundle_id: string
  notifications_enabled: boolean
}
