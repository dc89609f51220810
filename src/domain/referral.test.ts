/*
 * Runs `bindReferral` against the real store, cache and consent, with only the request mocked.
 * That mock rejects, so the signed-in case also shows that a failed request leaves the id stored.
 */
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
  // The cache outlives a case: a '12' left by the first one would break those that expect
  // undefined.
  Cache.clear('spread')
  vi.mocked(spread).mockClear()
  vi.spyOn(console, 'warn').mockReturnValue()
})

test.each([
  ['is stored and sent', { uid: 7, isSignedIn: true, hasConsent: true }, { stored: '12', calls: 1 }],
  ['is only stored before the login', { uid: 7, isSignedIn: false, hasConsent: true }, { stored: '12', calls: 0 }],
  ["isn't stored without consent", { uid: 7, isSignedIn: true, hasConsent: false }, { stored: undefined, calls: 0 }],
  ["isn't stored for their own link", { uid: 12, isSignedIn: true, hasConsent: true }, { stored: undefined, calls: 0 }],
])('the user who shared a link %s', (_, { uid, isSignedIn, hasConsent }, { stored, calls }) => {
  // `bindReferral` compares ids as text, so in the last case the uid 12 equals the referrer '12'
  // and nothing is stored.
  useAppStore().SETUID(uid)
  setAppPrivacyConsent(hasConsent)
  bindReferral('12', isSignedIn)
  expect(Cache.get('spread')).toBe(stored)
  expect(spread).toHaveBeenCalledTimes(calls)
})
