import { userOut } from '@/api/auth'
import type { DeletionReply } from '@/api/auth'
import { getUserInfo } from '@/api/profile'
import { showModal } from '@/platform/feedback'
import { createIdempotentCall } from '@/session/createIdempotentCall'
import { isLoginFailure } from '@/session/errors'
import type { ApiEnvelope } from '@/session/request'
import { useAppStore } from '@/session/store'
import { userStorage } from '@/session/userStorage'

/**
 * Phone number of the account whose deletion was requested. It stays when the login expires, so that `confirmSignIn`
 * can read it.
 */
const deletedPhone = userStorage('account_deletion_phone')

/**
 * The first reply may ask for a confirmation. The app then sends its `key` back. After a lost reply, requests the
 * user's data: that fails with a login error if the account was deleted.
 */
export const accountDeletion = createIdempotentCall('account_deletion', {
  secret: ['key'],
  send(confirmation: { key?: string }) {
    deletedPhone.set(useAppStore().user.phone)
    return userOut(confirmation) // deletes the account
  },
  // When the server no longer accepts the login, the request layer signs the user out. If there is a token
  // nevertheless, somebody has signed in again, and the error proves nothing.
  find: () =>
    getUserInfo().then(
      () => undefined,
      (error: unknown): ApiEnvelope<DeletionReply> => {
        // As the server replies to a deletion.
        if (isLoginFailure(error) && !useAppStore().token) return { status: 200, data: { status: 200 } }
        throw error
      },
    ),
  fingerprint: () => '', // with another key, it is still the same deletion
  mayArriveTwice: true,
})

/**
 * After a deletion with an unknown outcome, signing in might create a new account. Asks first, unless the phone number
 * is another one. For other login methods the account isn't known in advance.
 */
export async function confirmSignIn(phone?: string) {
  if (!accountDeletion.isUnresolved() || (phone && deletedPhone.get() && deletedPhone.get() !== phone)) return true
  const { confirm } = await showModal({
    content: '本机曾申请注销账号。如果您的账号已注销，继续登录将注册新账号。',
    confirmText: '继续登录',
  })
  return confirm
}
