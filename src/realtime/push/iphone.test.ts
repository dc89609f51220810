import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { onAppEvent } from '@/platform/events'
import { sendRequest } from '@/platform/http'
import { simulatePhone, emitPluginEvent } from '@/platform/simulatedPhone'
import { storage } from '@/platform/storage'
import { setAppPrivacyConsent } from '@/session/consent'
import { createPushFacade } from '.'

vi.mock('@/platform/http', () => ({ sendRequest: vi.fn() }))

const createPhone = () => ({
  token: '<AB CD>', // reported as abcd
  /** How the app is signed. */
  info: { environment: 'sandbox', bundle_id: 'com.orvapp' } as object,
  permission: { enabled: true, canRequest: false } as object,
  tappedNotification: undefined as unknown,
  /** The app's calls. */
  calls: [] as unknown[],
})

const createPlugin = () => ({
  isSupported: () => ({ supported: true }),
  initialize: (consent: object) => {
    phone.calls.push(['initialize', consent])
  },
  setPrivacyConsent: (consent: object) => {
    phone.calls.push(['consent', consent])
  },
  getDeviceToken: () => ({ token: phone.token }),
  getRegistrationInfo: () => phone.info,
  getNotificationPermission: () => phone.permission,
  requestNotificationPermission: () => {},
  consumePendingNotification: () => {
    const { tappedNotification: notification } = phone
    phone.tappedNotification = undefined
    return { notification }
  },
  setBadgeCount: (badge: object) => {
    phone.calls.push(['badge', badge])
  },
  clearConversationNotification: () => ({ cleared: true }),
  clearAllChatNotifications: () => {
    phone.calls.push('clear')
    return { count: 2 }
  },
})

let phone: ReturnType<typeof createPhone>
let push: ReturnType<typeof createPushFacade>

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  storage.remove('PUSH_LAST_REPORTED_TOKEN')
  setActivePinia(createPinia())
  setAppPrivacyConsent(true)
  vi.mocked(sendRequest).mockReset().mockResolvedValue({ status: 200 })
  phone = createPhone()
  simulatePhone('ios', { orvappApnsPush: createPlugin() })
  // An iPhone uses Apple's push service, whatever its brand.
  vi.stubGlobal('orvaneDevice', { brand: 'xiaomi', osVersion: '17.4' })
  push = createPushFacade()
})

const getReports = () => vi.mocked(sendRequest).mock.calls.map(([{ data }]) => data)

test('a report includes how the app is signed and whether notifications are allowed, and is only repeated after a change', async () => {
  expect(await push.start()).toBe(true)
  phone.permission = { enabled: false, canRequest: false }
  await push.start()
  await push.start()
  expect(phone.calls).toEqual([['initialize', { privacyAgreed: true }]])
  const report = {
    provider: 'apns',
    push_token: 'abcd',
    environment: 'sandbox',
    bundle_id: 'com.orvapp',
    os_version: 'iOS 17.4',
  }
  expect(getReports()).toMatchObject([
    { ...report, notifications_enabled: true },
    { ...report, notifications_enabled: false },
  ])
})

test.each([
  ['a token of odd length', { token: 'abc' }],
  ["a token that isn't hexadecimal", { token: 'abcg' }],
  ['an unknown signature', { info: { environment: 'test', bundle_id: 'com.orvapp' } }],
  ['no bundle', { info: { environment: 'production', bundle_id: ' ' } }],
  ['an unclear permission', { permission: { enabled: 1 } }],
])('%s is never reported', async (_, fault) => {
  Object.assign(phone, fault)
  const started = push.start()
  await vi.advanceTimersByTimeAsync(60_000) // longer than all retries for a token
  expect(await started).toBe(false)
  expect(getReports()).toEqual([])
})

test("a tap is emitted as an event, and a notification that isn't about a chat is dropped", async () => {
  await push.start()
  const onTap = vi.fn()
  const stop = onAppEvent('push:notification-click', onTap)
  emitPluginEvent('orvappApnsPush', 'notificationTapped')
  stop()
  expect(onTap).toHaveBeenCalledOnce()

  phone.tappedNotification = { destination: 'elsewhere' }
  expect(await push.consumePendingNotification()).toBeNull()
  expect(phone.tappedNotification).toBeUndefined()
})

test('the badge shows valid counts while the user has given consent, and signing out removes it with all notifications', async () => {
  for (const count of [3, -1, 1.5, 2 ** 31, 0]) await push.syncBadgeCount(count)
  expect(phone.calls).toEqual([
    ['badge', { count: 3 }],
    ['badge', { count: 0 }],
  ])

  phone.calls = []
  setAppPrivacyConsent(false)
  await push.onPrivacyChanged(false)
  await push.syncBadgeCount(5)
  phone.tappedNotification = 'for the previous user'
  await push.onSessionCleared()
  expect(phone.calls).toEqual([['consent', { agreed: false }], ['badge', { count: 0 }], 'clear'])
  expect(phone.tappedNotification).toBeUndefined()
})
