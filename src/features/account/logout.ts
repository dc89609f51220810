import { getLogout } from '@/api/auth'
import { relaunch } from '@/platform/pages'
import { isLoginFailure } from '@/session/errors'
import type { RequestError } from '@/session/errors'
import { forgetPerson } from '@/session/forgetPerson'
import { releasePush } from './releasePush'

/** Signs out here and at the server, and begins anew with nothing of the person left. */
export async function logout() {
  const isOut = await releasePush(async () => {
    await getLogout().catch((error: RequestError | string) => {
      if (isLoginFailure(error)) return // the server has ended the login before: that is what was wanted
      throw new Error((error as RequestError).message || '退出失败，请重试')
    })
    forgetPerson()
    return true
  })
  if (isOut) await relaunch('/pages/index/newIndex')
}
