/*
 * Checks that `fetchOwnProfile` leaves the store alone if the login changes while its request is
 * running.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { getUserInfo } from '@/api/profile'
import { commitLogin } from '@/session/commitLogin'
import { useAppStore } from '@/session/store'
import { fetchOwnProfile } from './ownProfile'

vi.mock('@/api/profile')

test('ignores a reply about the previous user that arrives after a user switch', async () => {
  setActivePinia(createPinia())
  const login = (uid: number) => commitLogin({ token: `token of ${uid}`, user: { uid } })
  login(7)
  vi.mocked(getUserInfo).mockImplementation(async () => {
    // Switches users inside the request, after `storeOwnProfile` has taken its session snapshot,
    // so the comparison fails once the reply for user 7 arrives.
    login(19)
    return { status: 200, data: { uid: 7, nickname: '何以川' } }
  })
  await fetchOwnProfile()
  expect(useAppStore()).toMatchObject({ uid: 19, user: { uid: 19 } })
})
