import { expect, test, vi } from 'vitest'
import { applePush } from './applePush'

const phone = await vi.hoisted(async () => {
  const phone = {
    /** The permission for notifications. */
    receive: 'prompt',
    badges: [] as number[],
    /** The notifications on the phone's screen. */
    shown: [] as { id: string; data: object }[],
  }
  const { simulatePhone } = await import('../simulatedPhone')
  simulatePhone('ios', {
    Badge: {
      set: ({ count }: { count: number }) => {
        phone.badges.push(count)
      },
    },
    PushNotifications: {
      checkPermissions: () => ({ receive: phone.receive }),
      getDeliveredNotifications: () => ({ notifications: phone.shown }),
      removeDeliveredNotifications({ notifications }: { notifications: { id: string }[] }) {
        phone.shown = phone.shown.filter(({ id }) => notifications.every(removed => removed.id !== id))
      },
    },
  })
  return phone
})

test('sets the badge only if notifications are allowed, because the plug-in would ask for the badge permission only, and iPhones ask once', async () => {
  await applePush.setBadgeCount({ count: 3 })
  phone.receive = 'granted'
  await applePush.setBadgeCount({ count: 4 })
  expect(phone.badges).toEqual([4])
})

test('clears the notifications of one chat or of all chats, whether their payload is a record or JSON text', async () => {
  const createPayload = (conversation_key: string) => ({ destination: 'messages', data: { conversation_key } })
  phone.shown = [
    { id: 'record', data: createPayload('chat.private.4') },
    { id: 'text', data: { payload: JSON.stringify(createPayload('chat.private.4')) } },
    { id: 'another', data: createPayload('chat.private.42') },
    { id: 'news', data: {} },
  ]
  expect(await applePush.clearConversationNotification({ conversationKey: 'chat.private.4' })).toEqual({
    cleared: true,
  })
  expect(phone.shown.map(({ id }) => id)).toEqual(['another', 'news'])
  expect(await applePush.clearAllChatNotifications()).toEqual({ count: 1 })
})
