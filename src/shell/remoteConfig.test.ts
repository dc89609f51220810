import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { getconfig } from '@/api/config'
import { storage } from '@/platform/storage'
import { wait } from '@/platform/wait'
import { Cache } from '@/session/cache'
import { useAppStore } from '@/session/store'
import { useRemoteConfig } from '@/session/useRemoteConfig'
import { loadRemoteConfig } from './remoteConfig'

vi.mock('@/api/config', () => ({ getconfig: vi.fn() }))

const mockReply = (data: object) =>
  vi.mocked(getconfig).mockResolvedValue({ status: 200, data: data as Record<string, unknown> })
const theme = { global_theme: { theme: '--view-theme: #123456;', type: 'blue' } }

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  for (const key of ['GLOBAL_DATA', 'config']) storage.remove(key) // the last configuration, and the last complete one
  setActivePinia(createPinia())
})

test('a new configuration is used at once and after the next start, and an app id that a later one lacks is removed', async () => {
  const config = useRemoteConfig('svip_switch_status', 'site_name', 'navigation', 'store_street_theme')
  expect(config).toEqual({ svip_switch_status: 0, site_name: '', navigation: {}, store_street_theme: 1 })
  mockReply({ ...theme, svip_switch_status: '1', site_name: '算力', navigation: 'none', wechat_config_appid: 'wx1' })
  await loadRemoteConfig()
  // `navigation` keeps its default, because 'none' isn't a record.
  expect(config).toEqual({ svip_switch_status: 1, site_name: '算力', navigation: {}, store_street_theme: 1 })
  expect(useAppStore()).toMatchObject({ viewColor: theme.global_theme.theme, keyColor: '_blue' })
  expect(Cache.get('WECHAT_APPID')).toBe('wx1')

  setActivePinia(createPinia())
  expect(useRemoteConfig('site_name').site_name).toBe('算力')
  mockReply(theme)
  await loadRemoteConfig()
  expect(Cache.get('WECHAT_APPID')).toBeUndefined()
})

test.each<[string, typeof getconfig]>([
  [
    'comes too late',
    async () => {
      await wait(6000) // the app waits 5 seconds for the reply
      return { status: 200, data: { ...theme, site_name: '新' } }
    },
  ],
  ['fails', () => Promise.reject('请求失败')],
  ['is empty', async () => ({ status: 200, data: null as never })],
  ['has no theme', async () => ({ status: 200, data: { site_name: '新' } })],
])('uses the last complete configuration when the reply %s', async (_, reply) => {
  mockReply({ ...theme, site_name: '旧' })
  await loadRemoteConfig()
  vi.mocked(getconfig).mockImplementation(reply)
  void loadRemoteConfig()
  await vi.advanceTimersByTimeAsync(7000)
  expect(useRemoteConfig('site_name').site_name).toBe('旧')
})

test('after a failure, loads the configuration again by itself', async () => {
  vi.mocked(getconfig).mockRejectedValue('请求失败')
  await loadRemoteConfig()
  mockReply({ ...theme, site_name: '新' })
  await vi.advanceTimersByTimeAsync(3000)
  expect(useRemoteConfig('site_name').site_name).toBe('新')
})
