import { App } from '@capacitor/app'
import { PushNotifications } from '@capacitor/push-notifications'
import type { PushNotificationSchema } from '@capacitor/push-notifications'
import { Badge } from '@capawesome/capacitor-badge'
import type { ApnsPushPlugin } from '../push'

let token: string | undefined
let tapped: unknown
const listeners = new Set<() => void>()
let isListening = false

/** Only with the person's consent does the phone tell Apple that this app is here. */
async function register() {
  if (!isListening) {
    isListening = true
    await PushNotifications.addListener('registration', ({ value }) => { token = value })
    await PushNotifications.addListener('registrationError', ({ error }) => console.warn('[push] APNs did not register the phone', error))
    await PushNotifications.addListener('pushNotificationActionPerformed', ({ notification }) => {
      tapped = notification.data
      for (const listener of listeners) listener()
    })
  }
  await PushNotifications.register()
}

/** The chat that it is about. Its payload comes as a record, or as that record's text. */
const keyOf = ({ data }: PushNotificationSchema) => /conversation_key\W+([\w.]+)/.exec(JSON.stringify(data) ?? '')?.[1]

async function clear(isMeant: (notification: PushNotificationSchema) => boolean) {
  const notifications = (await PushNotifications.getDeliveredNotifications()).notifications.filter(isMeant)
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
  async requestNotificationPermission() { await PushNotifications.requestPermissions() },

  getDeviceToken: async () => ({ token }),
  /** The environment must be that of the profile with which the build was signed. */
  getRegistrationInfo: async () => ({ environment: import.meta.env.VITE_APNS_ENVIRONMENT || 'production', bundle_id: (await App.getInfo()).id }),

  async addListener(_moment, listener) { listeners.add(listener) },
  async consumePendingNotification() {
    const notification = tapped
    tapped = undefined
    return notification === undefined ? undefined : { notification }
  },
  clearConversationNotification: async ({ conversationKey }) => ({ cleared: await clear(notification => keyOf(notification) === conversationKey) > 0 }),
  clearAllChatNotifications: async () => ({ count: await clear(notification => keyOf(notification) !== undefined) }),
  async setBadgeCount({ count }) {
    // The plug-in would ask the person for the badge alone, and iPhones ask only once: notifications would stay silent.
    if ((await PushNotifications.checkPermissions()).receive === 'granted') await Badge.set({ count })
  },
}
