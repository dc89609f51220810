import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { spread } from '@/api/config'
import { Cache } from '@/session/cache'
import { setAppPrivacyConsent } from '@/session/consent'
import { useAppStore } from '@/session/store'
import { bindReferral } from './referral'

vi.mock('@/api/config', () => ({ spread: vi.fn(() => Promise.reject('请求失败')) }))

beforeEach(() => {
  setActivePinia(createPinia())
  Cache.clear('spread')
  vi.mocked(spread).mockClear()
  vi.spyOn(console, 'warn').mockReturnValue()
})

test.each([
  { consent: false, uid: 7, isLogin: true, kept: undefined, calls: 0 },
  { consent: true, uid: 7, isLogin: false, kept: '12', calls: 0 },
  { consent: true, uid: 7, isLogin: true, kept: '12', calls: 1 },
  { consent: true, uid: 12, isLogin: true, kept: undefined, calls: 0 }, // their own link
])('%j', ({ consent, uid, isLogin, kept, calls }) => {
  useAppStore().SETUID(uid)
  setAppPrivacyConsent(consent)
  bindReferral('12', isLogin)
  expect(Cache.get('spread')).toBe(kept)
  expect(spread).toHaveBeenCalledTimes(calls)
})
