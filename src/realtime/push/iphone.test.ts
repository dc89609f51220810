import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { onAppEvent } from '@/platform/events'
import { sendRequest } from '@/platform/http'
import { storage } from '@/platform/storage'
import { setAppPrivacyConsent } from '@/session/consent'
import { createPushFacade } from '.'

vi.mock('@/platform/http', () => ({ sendRequest: vi.fn() }))

const createPlugin = () => ({
  token: '<AB CD>',
  info: { environment: 'sandbox', bundle_id: 'com.orvapp' } as object,
  permission: { enabled: true, canRequest: false } as object,
  tapped: undefined as unknown,
  steps: [] as unknown[],
  tap: () => {},

  isSupported: () => true,
  initialize: (agreed: boolean) => { plugin.steps.push(['initialize', agreed]) },
  setPrivacyConsent: (agreed: boolean) => { plugin.steps.push(['consent', agreed]) },
  getDeviceToken: () => plugin.token,
  getRegistrationInfo: () => JSON.stringify(plugin.info),
  getNotificationPermission: async () => JSON.stringify(plugin.permission),
  requestNotificationPermission: async () => {},
  setNotificationListener: (listener: () => void) => { plugin.steps.push('listen'); plugin.tap = listener },
  consumePendingNotification: () => { const { tapped } = plugin; plugin.tapped = undefined; return tapped },
  setBadgeCount: (count: number) => { plugin.steps.push(['badge', count]) },
  clearConversationNotification: async () => true,
  clearAllChatNotifications: async () => { plugin.steps.push('clear'); return 2 },
})

let plugin: ReturnType<typeof createPlugin>
let push: ReturnType<typeof createPushFacade>

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  storage.remove('PUSH_LAST_REPORTED_TOKEN')
  setActivePinia(createPinia())
  setAppPrivacyConsent(true)
  vi.mocked(sendRequest).mockReset().mockResolvedValue({ status: 200 })
  plugin = createPlugin()
  vi.stubGlobal('orvappApnsPush', plugin)
  vi.stubGlobal('orvaneDevice', { platform: 'ios', brand: 'xiaomi', osVersion: '17.4' })
  push = createPushFacade()
})

const reports = () => vi.mocked(sendRequest).mock.calls.map(([{ data }]) => data)

test('a report tells how the app is signed and whether notifications are allowed', async () => {
  expect(await push.start()).toBe(true)
  plugin.permission = { enabled: false, canRequest: false }
  await push.start()
  await push.start()
  expect(plugin.steps).toEqual(['listen', ['initialize', true]])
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
  Object.assign(plugin, fault)
  const started = push.start()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(await started).toBe(false)
  expect(reports()).toEqual([])
})

test('a tap is announced, and its notification given once', async () => {
  await push.start()
  const heard = vi.fn()
  const stop = onAppEvent('push:notification-click', heard)
  plugin.tap()
  stop()
  expect(heard).toHaveBeenCalledOnce()

  plugin.tapped = { destination: 'elsewhere' }
  expect(await push.consumePendingNotification()).toBeNull()
  expect(plugin.tapped).toBeUndefined()
})

test('the badge follows the count while the person agrees, and goes with the login', async () => {
  for (const count of [3, -1, 1.5, 2 ** 31, 0]) await push.syncBadgeCount(count)
  expect(plugin.steps).toEqual([['badge', 3], ['badge', 0]])

  plugin.steps = []
  setAppPrivacyConsent(false)
  await push.onPrivacyChanged(false)
  await push.syncBadgeCount(5)
  plugin.tapped = 'for the former person'
  await push.onSessionCleared()
  expect(plugin.steps).toEqual([['consent', false], ['badge', 0], 'clear'])
  expect(plugin.tapped).toBeUndefined()
})
