import { App } from '@capacitor/app'
import { PushNotifications } from '@capacitor/push-notifications'
import type { PushNotificationSchema } from '@capacitor/push-notifications'
import { Badge } from '@capawesome/capacitor-badge'
import type { ApnsPushPlugin } from '../push'

let token: string | undefined
let tappedData: unknown
const tapListeners = new Set<() => void>()
let isListening = false

/** Only runs with the user's consent, because it tells Apple that the app is installed. */
async function register() {
  if (!isListening) {
    isListening = true
    await PushNotifications.addListener('registration', ({ value }) => {
      token = value
    })
    await PushNotifications.addListener('registrationError', ({ error }) =>
      console.warn('[push] APNs did not register the phone', error),
    )
    await PushNotifications.addListener('pushNotificationActionPerformed', ({ notification }) => {
      tappedData = notification.data
      for (const listener of tapListeners) listener()
    })
  }
  await PushNotifications.register()
}

/** The conversation of a notification. Its payload can be a record or JSON text. */
const getConversationKey = ({ data }: PushNotificationSchema) =>
  /conversation_key\W+([\w.]+)/.exec(JSON.stringify(data) ?? '')?.[1]

async function clearNotifications(matches: (notification: PushNotificationSchema) => boolean) {
  const notifications = (await PushNotifications.getDeliveredNotifications()).notifications.filter(matches)
  if (notifications.length) await PushNotifications.removeDeliveredNotifications({ notifications })
  return notifications.length
}

export const applePush: ApnsPushPlugin = {
  isSupported: async () => ({ supported: true }),
  initialize: register,
  async setPrivacyConsent({ agreed }) {
    if (agreed) return register()
    token = undefined
    await PushNotifications.unregister()
  },

  async getNotificationPermission() {
    const { receive } = await PushNotifications.checkPermissions()
    return { enabled: receive === 'granted', canRequest: receive.startsWith('prompt') }
  },
  async requestNotificationPermission() {
    await PushNotifications.requestPermissions()
  },

  getDeviceToken: async () => ({ token }),
  /** Must match the provisioning profile that signed the build. */
  getRegistrationInfo: async () => ({
    environment: import.meta.env.VITE_APNS_ENVIRONMENT || 'production',
    bundle_id: (await App.getInfo()).id,
  }),

  /** Taps are the only event. */
  async addListener(_eventName, listener) {
    tapListeners.add(listener)
  },
  async consumePendingNotification() {
    const notification = tappedData
    tappedData = undefined
    return notification === undefined ? undefined : { notification }
  },
  clearConversationNotification: async ({ conversationKey }) => ({
    cleared: (await clearNotifications(notification => getConversationKey(notification) === conversationKey)) > 0,
  }),
  clearAllChatNotifications: async () => ({
    count: await clearNotifications(notification => getConversationKey(notification) !== undefined),
  }),
  async setBadgeCount({ count }) {
    // The plug-in would ask for the badge permission only. iPhones ask once, so notifications would stay off for good.
    if ((await PushNotifications.checkPermissions()).receive === 'granted') await Badge.set({ count })
  },
}
