import { beforeEach, expect, test, vi } from 'vitest'
import { spread } from '@/api/config'
import { Cache } from '@/session/cache'
import { setAppPrivacyConsent } from '@/session/consent'
import { bindReferral } from './referral'

vi.mock('@/api/config', () => ({ spread: vi.fn(() => Promise.reject('请求失败')) }))

beforeEach(() => {
  Cache.clear('spread')
  vi.mocked(spread).mockClear()
  vi.spyOn(console, 'warn').mockReturnValue()
})

test.each([
  { consent: false, isLogin: true, kept: undefined, calls: 0 },
  { consent: true, isLogin: false, kept: '12', calls: 0 },
  { consent: true, isLogin: true, kept: '12', calls: 1 },
])('%j', ({ consent, isLogin, kept, calls }) => {
  setAppPrivacyConsent(consent)
  bindReferral('12', isLogin)
  expect(Cache.get('spread')).toBe(kept)
  expect(spread).toHaveBeenCalledTimes(calls)
})
