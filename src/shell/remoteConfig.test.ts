import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { getconfig } from '@/api/config'
import { storage } from '@/platform/storage'
import { Cache } from '@/session/cache'
import { useAppStore } from '@/session/store'
import { useRemoteConfig } from '@/session/useRemoteConfig'
import { loadRemoteConfig } from './remoteConfig'

vi.mock('@/api/config', () => ({ getconfig: vi.fn() }))

const answerWith = (data: object) => vi.mocked(getconfig).mockResolvedValue({ status: 200, data: data as Record<string, unknown> })
const theme = { global_theme: { theme: '--view-theme: #123456;', type: 'blue' } }

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  for (const key of ['GLOBAL_DATA', 'config']) storage.remove(key)
  setActivePinia(createPinia())
})

test('an answer is in force at once and after the next start', async () => {
  const switches = useRemoteConfig('svip_switch_status', 'site_name', 'navigation', 'store_street_theme')
  expect(switches).toEqual({ svip_switch_status: 0, site_name: '', navigation: {}, store_street_theme: 1 })
  answerWith({ ...theme, svip_switch_status: '1', site_name: '算力', navigation: 'none', wechat_config_appid: 'wx1' })
  await loadRemoteConfig()
  expect(switches).toEqual({ svip_switch_status: 1, site_name: '算力', navigation: {}, store_street_theme: 1 })
  expect(useAppStore()).toMatchObject({ viewColor: theme.global_theme.theme, keyColor: '_blue' })
  expect(Cache.get('WECHAT_APPID')).toBe('wx1')

  setActivePinia(createPinia())
  expect(useRemoteConfig({ site_name: '' }).site_name).toBe('算力')
  answerWith(theme)
  await loadRemoteConfig()
  expect(Cache.get('WECHAT_APPID')).toBeUndefined()
})

test.each([
  ['comes too late', () => vi.mocked(getconfig).mockReturnValue(new Promise(resolve => setTimeout(resolve, 6000, { status: 200, data: { ...theme, site_name: '新' } })))],
  ['fails', () => vi.mocked(getconfig).mockRejectedValue('请求失败')],
  ['is empty', () => vi.mocked(getconfig).mockResolvedValue({ status: 200, data: null as never })],
  ['has no theme', () => answerWith({ site_name: '新' })],
])('the last whole configuration holds when the answer %s', async (_, answer) => {
  answerWith({ ...theme, site_name: '旧' })
  await loadRemoteConfig()
  answer()
  void loadRemoteConfig()
  await vi.advanceTimersByTimeAsync(7000)
  expect(useRemoteConfig('site_name').site_name).toBe('旧')
})
