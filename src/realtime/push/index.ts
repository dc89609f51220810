import type { Chat } from '@/domain/messages/chat'
import { getDevice } from '@/platform/device'
import { emitAppEvent } from '@/platform/events'
import { getPlugin } from '@/platform/plugins'
import { hasAppPrivacyConsent } from '@/session/consent'
import type { PushAdapter } from './adapter'
import { createApnsAdapter } from './apnsAdapter'
import type { ApnsAdapter } from './apnsAdapter'
import { getChatConversationKey } from './payload'
import { choosePushProvider } from './provider'
import { createPushRegistration } from './registration'
import { createXiaomiAdapter } from './xiaomiAdapter'

declare module '@/platform/events' {
  interface AppEvents {
    /** A notification was tapped on an iPhone; `consumePendingNotification` tells which. */
    'push:notification-click': void
  }
}

interface Push {
  registration: ReturnType<typeof createPushRegistration>
  adapter: PushAdapter
  /** The same adapter, where it can do what only iPhones need. */
  iphone?: ApnsAdapter
}

function connect(): Push | undefined {
  const provider = choosePushProvider(getDevice())
  if (provider === 'apns') {
    const plugin = getPlugin('orvappApnsPush')
    const iphone = plugin && createApnsAdapter(plugin, () => emitAppEvent('push:notification-click'))
    return iphone && { registration: createPushRegistration(provider, iphone), adapter: iphone, iphone }
  }
  if (provider === 'xiaomi') {
    const plugin = getPlugin('orvappXiaomiPush')
    const adapter = plugin && createXiaomiAdapter(plugin, {
      appId: import.meta.env.VITE_XIAOMI_PUSH_APP_ID ?? '',
      appKey: import.meta.env.VITE_XIAOMI_PUSH_APP_KEY ?? '',
    })
    return adapter && { registration: createPushRegistration(provider, adapter), adapter }
  }
  return undefined
}

/** The phone's own notifications. Where there are none, as in a browser, every call answers at once; no call ever fails. */
export function createPushFacade() {
  let push: Push | undefined

  async function call<T>(name: string, withoutPush: T, run: (push: Push) => T | Promise<T>, whenFailed = withoutPush) {
    try {
      push ??= connect()
      return push ? await run(push) : withoutPush
    } catch (error) {
      console.warn(`[push] ${name} unavailable`, error)
      return whenFailed
    }
  }

  const onIphone = (name: string, run: (iphone: ApnsAdapter) => Promise<unknown>) =>
    call<unknown>(name, undefined, ({ iphone }) => iphone && run(iphone))

  /** Answers whether the phone is registered and, when somebody is signed in, theirs. */
  const start = () => call('start', false, ({ registration }) => registration.start())

  return {
    start,
    onAppShow: start,

    /** For a new login, and for a person who stays because their logout failed. A login that was only confirmed is no change. */
    onLoginChanged: () => call('onLoginChanged', false, ({ registration }) => registration.onLoginChanged()),

    /** Answers whether the person may leave: the phone no longer gets their notifications. */
    beforeLogout: () => call('beforeLogout', true, ({ registration }) => registration.beforeLogout(), false),

    async onSessionCleared() {
      await Promise.all([
        call('onSessionCleared', undefined, ({ registration }) => registration.onSessionCleared()),
        onIphone('syncBadgeCount', iphone => iphone.syncBadgeCount(0)),
        onIphone('consumePendingNotification', iphone => iphone.consumePendingNotification()),
        onIphone('clearAllChatNotifications', iphone => iphone.clearAllChatNotifications()),
      ])
    },

    async onPrivacyChanged(agreed: boolean) {
      await onIphone('setPrivacyConsent', iphone => iphone.setPrivacyConsent(agreed))
      return agreed ? start() : false
    },

    async syncBadgeCount(count: number) {
      if (hasAppPrivacyConsent()) await onIphone('syncBadgeCount', iphone => iphone.syncBadgeCount(count))
    },

    /** The tapped notification that hasn't been followed yet, in one of the forms that `normalizePushPayload` reads. */
    consumePendingNotification: async (): Promise<unknown> => hasAppPrivacyConsent()
      ? call<unknown>('consumePendingNotification', null, async ({ adapter }) => await adapter.consumePendingNotification() ?? null)
      : null,

    /** Takes the notifications of one chat away. Of a merchant's service there are none. */
    clearConversationNotification: async (chat: Chat) => {
      const key = chat.kind === 'group' ? getChatConversationKey(3, chat.group_id) : chat.kind === 'private' && getChatConversationKey(2, chat.uuid)
      return key ? call('clearConversationNotification', false, ({ adapter }) => adapter.clearConversationNotification(key)) : false
    },

    clearAllChatNotifications: () => call('clearAllChatNotifications', 0, ({ adapter }) => adapter.clearAllChatNotifications()),
  }
}

export const pushFacade = createPushFacade()
