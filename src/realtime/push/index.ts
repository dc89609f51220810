import type { Chat } from '@/domain/messages/chat'
import { getDevice } from '@/platform/device'
import { hasAppPrivacyConsent } from '@/session/consent'
import type { ApnsAdapter } from './apnsAdapter'
import type { Push } from './createPush'
import { getChatConversationKey } from './payload'
import { choosePushProvider } from './provider'

declare module '@/platform/events' {
  interface AppEvents {
    /** A notification was tapped on an iPhone. `consumePendingNotification` returns it. */
    'push:notification-click': void
  }
}

/**
 * The phone's notifications. Without a push service, as in a browser, every call resolves at once. No call ever
 * rejects.
 */
export function createPushFacade() {
  let connection: Promise<Push | undefined> | undefined

  /** Browsers never load the code for push services. */
  async function connect() {
    const provider = choosePushProvider(getDevice())
    if (!provider) return undefined
    connection ??= import('./createPush').then(({ createPush }) => createPush(provider))
    const push = await connection.catch((error: unknown) => {
      connection = undefined
      throw error
    })
    if (!push) connection = undefined // no plug-in was found; the next call looks again
    return push
  }

  /** Returns `withoutPush` if the phone has no push service, and `afterError` if `run` fails. `name` is for the log. */
  async function callPush<T>(
    name: string,
    withoutPush: T,
    run: (push: Push) => T | Promise<T>,
    afterError = withoutPush,
  ) {
    try {
      const push = await connect()
      return push ? await run(push) : withoutPush
    } catch (error) {
      console.warn(`[push] ${name} unavailable`, error)
      return afterError
    }
  }

  const callIphone = (name: string, run: (iphone: ApnsAdapter) => Promise<unknown>) =>
    callPush<unknown>(name, undefined, ({ iphone }) => iphone && run(iphone))

  const clearAllChatNotifications = () =>
    callPush('clearAllChatNotifications', 0, ({ adapter }) => adapter.clearAllChatNotifications())

  /** Resolves with whether the phone is registered and, if a user is signed in, bound to them. */
  const start = () => callPush('start', false, ({ registration }) => registration.start())

  return {
    start,
    onAppShow: start,

    /** Call it after another user has signed in, and after a logout has failed. */
    onLoginChanged: () => callPush('onLoginChanged', false, ({ registration }) => registration.onLoginChanged()),

    /** Resolves with whether the phone no longer gets the user's notifications. Only then may they sign out. */
    beforeLogout: () => callPush('beforeLogout', true, ({ registration }) => registration.beforeLogout(), false),

    async onSessionCleared() {
      await Promise.all([
        callPush('onSessionCleared', undefined, ({ registration }) => registration.onSessionCleared()),
        callIphone('syncBadgeCount', iphone => iphone.syncBadgeCount(0)),
        callIphone('consumePendingNotification', iphone => iphone.consumePendingNotification()),
        clearAllChatNotifications(),
      ])
    },

    async onPrivacyChanged(agreed: boolean) {
      await callIphone('setPrivacyConsent', iphone => iphone.setPrivacyConsent(agreed))
      return agreed ? start() : false
    },

    async syncBadgeCount(count: number) {
      if (hasAppPrivacyConsent()) await callIphone('syncBadgeCount', iphone => iphone.syncBadgeCount(count))
    },

    /** The last tapped notification, once, in a form that `normalizePushPayload` reads. */
    async consumePendingNotification(): Promise<unknown> {
      if (!hasAppPrivacyConsent()) return null
      const consume = async ({ adapter }: Push) => (await adapter.consumePendingNotification()) ?? null
      return callPush<unknown>('consumePendingNotification', null, consume)
    },

    /** Removes the notifications of one chat. */
    async clearConversationNotification(chat: Chat) {
      const key = getConversationKey(chat)
      if (!key) return false
      return callPush('clearConversationNotification', false, ({ adapter }) =>
        adapter.clearConversationNotification(key),
      )
    },

    clearAllChatNotifications,
  }
}

/** Empty for a chat with a shop's service, which has no notifications. */
function getConversationKey(chat: Chat) {
  // The server's `chat_type`: 3 for groups, 2 for private chats.
  if (chat.kind === 'group') return getChatConversationKey(3, chat.group_id)
  return chat.kind === 'private' ? getChatConversationKey(2, chat.uuid) : ''
}

export const pushFacade = createPushFacade()
