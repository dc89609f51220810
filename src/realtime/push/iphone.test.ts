import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { onAppEvent } from '@/platform/events'
import { sendRequest } from '@/platform/http'
import { simulatePhone, tellFromPhone } from '@/platform/simulatedPhone'
import { storage } from '@/platform/storage'
import { setAppPrivacyConsent } from '@/session/consent'
import { createPushFacade } from '.'

vi.mock('@/platform/http', () => ({ sendRequest: vi.fn() }))

const createPhone = () => ({
  token: '<AB CD>',
  info: { environment: 'sandbox', bundle_id: 'com.orvapp' } as object,
  permission: { enabled: true, canRequest: false } as object,
  tapped: undefined as unknown,
  /** The app's calls. */
  steps: [] as unknown[],
})

const createPlugin = () => ({
  isSupported: () => ({ supported: true }),
  initialize: (consent: object) => { phone.steps.push(['initialize', consent]) },
  setPrivacyConsent: (consent: object) => { phone.steps.push(['consent', consent]) },
  getDeviceToken: () => ({ token: phone.token }),
  getRegistrationInfo: () => phone.info,
  getNotificationPermission: () => phone.permission,
  requestNotificationPermission: () => {},
  consumePendingNotification: () => { const { tapped: notification } = phone; phone.tapped = undefined; return { notification } },
  setBadgeCount: (badge: object) => { phone.steps.push(['badge', badge]) },
  clearConversationNotification: () => ({ cleared: true }),
  clearAllChatNotifications: () => { phone.steps.push('clear'); return { count: 2 } },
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
  vi.stubGlobal('orvaneDevice', { brand: 'xiaomi', osVersion: '17.4' })
  push = createPushFacade()
})

const reports = () => vi.mocked(sendRequest).mock.calls.map(([{ data }]) => data)

test('a report tells how the app is signed and whether notifications are allowed', async () => {
  expect(await push.start()).toBe(true)
  phone.permission = { enabled: false, canRequest: false }
  await push.start()
  await push.start()
  expect(phone.steps).toEqual([['initialize', { privacyAgreed: true }]])
  const report = { provider: 'apns', push_token: 'abcd', environment: 'sandbox', bundle_id: 'com.orvapp', os_version: 'iOS 17.4' }
  expect(reports()).toMatchObject([{ ...report, notifications_enabled: true }, { ...report, notifications_enabled: false }])
})

test.each([
  ['a token of odd length', { token: 'abc' }],
  ['a token that is none', { token: 'abcg' }],
  ['an unknown signature', { info: { environment: 'test', bundle_id: 'com.orvapp' } }],
  ['no bundle', { info: { environment: 'production', bundle_id: ' ' } }],
  ['an unclear permission', { permission: { enabled: 1 } }],
])('%s is never reported', async (_, fault) => {
  Object.assign(phone, fault)
  const started = push.start()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(await started).toBe(false)
  expect(reports()).toEqual([])
})

test('a tap is announced, and its notification given once', async () => {
  await push.start()
  const heard = vi.fn()
  const stop = onAppEvent('push:notification-click', heard)
  tellFromPhone('orvappApnsPush', 'notificationTapped')
  stop()
  expect(heard).toHaveBeenCalledOnce()

  phone.tapped = { destination: 'elsewhere' }
  expect(await push.consumePendingNotification()).toBeNull()
  expect(phone.tapped).toBeUndefined()
})

test('the badge follows the count while the person agrees, and goes with the login', async () => {
  for (const count of [3, -1, 1.5, 2 ** 31, 0]) await push.syncBadgeCount(count)
  expect(phone.steps).toEqual([['badge', { count: 3 }], ['badge', { count: 0 }]])

  phone.steps = []
  setAppPrivacyConsent(false)
  await push.onPrivacyChanged(false)
  await push.syncBadgeCount(5)
  phone.tapped = 'for the former person'
  await push.onSessionCleared()
  expect(phone.steps).toEqual([['consent', { agreed: false }], ['badge', { count: 0 }], 'clear'])
  expect(phone.tapped).toBeUndefined()
})
