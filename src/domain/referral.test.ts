import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { spread } from '@/api/config'
import { Cache } from '@/session/cache'
import { setAppPrivacyConsent } from '@/session/consent'
import { useAppStore } from '@/session/store'
import { bindReferral } from './referral'

// `spread` sends the id of the user who shared the link. The id stays stored even if that fails.
vi.mock('@/api/config', () => ({ spread: vi.fn(() => Promise.reject('请求失败')) }))

beforeEach(() => {
  setActivePinia(createPinia())
  Cache.clear('spread')
  vi.mocked(spread).mockClear()
  vi.spyOn(console, 'warn').mockReturnValue()
})

test.each([
  { consent: false, uid: 7, isLogin: true, stored: undefined, calls: 0 },
  { consent: true, uid: 7, isLogin: false, stored: '12', calls: 0 },
  { consent: true, uid: 7, isLogin: true, stored: '12', calls: 1 },
  { consent: true, uid: 12, isLogin: true, stored: undefined, calls: 0 }, // the user's own link
])('stores and sends the user who shared the link: %j', ({ consent, uid, isLogin, stored, calls }) => {
  useAppStore().SETUID(uid)
  setAppPrivacyConsent(consent)
  bindReferral('12', isLogin)
  expect(Cache.get('spread')).toBe(stored)
  expect(spread).toHaveBeenCalledTimes(calls)
})
